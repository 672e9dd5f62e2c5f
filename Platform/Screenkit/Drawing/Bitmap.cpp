#include "Screenkit/Drawing/Bitmap.h"

#include "Baselink/Resources.h"

#include <unordered_map>

namespace GUI {
const QImage& LoadBitmap(unsigned short bitmap)
{
    static std::unordered_map<unsigned short, QImage> s_oImages;
    const auto [place, isNew] = s_oImages.try_emplace(bitmap);
    if (isNew) {
        const std::string& data = RSC::BitmapManagerC::Instance()->GetData(bitmap);
        place->second.loadFromData(reinterpret_cast<const uchar*>(data.data()), static_cast<int>(data.size()), "PNG");
    }
    return place->second;
}
} // namespace GUI
