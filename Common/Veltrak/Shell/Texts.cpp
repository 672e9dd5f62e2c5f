#include "Common/Veltrak/Shell/Texts.h"

#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/RCL/Types.h"

namespace VK {
unsigned short remapToken2SensorType(unsigned short token)
{
    static constexpr std::pair<unsigned short, unsigned short> OTHER_NAMES[] = {
        {T::RoadProgram, T::LinesProgram},   {T::Caption, T::LinesCaption},      {T::RoadName, T::LinesName},
        {T::RoadTitle, T::LinesTitle},       {T::RoadLabel, T::LinesLabel},      {T::RoadHeading, T::LinesHeading},
        {T::BeginTitle, T::LinesBeginTitle}, {T::SetupTitle, T::LinesSetupTitle}};
    for (const auto& [usual, other] : OTHER_NAMES) {
        if (usual == token && CPI::HasProperty(CCF::PROP_ROAD_EDITION))
            return other;
    }
    return token;
}

StringC Text(unsigned short token)
{
    return GUI::TextT(remapToken2SensorType(token)).Resolve(APPL_Road);
}

StringC GetSegmentTypeText(long segmentType)
{
    // From SEG_LINE on
    static constexpr unsigned short NAMES[] = {
        T::Straight, T::Arc,      T::ClothoidIn,  T::ClothoidOut,  T::PartClothoidIn, T::PartClothoidOut,
        T::CubicIn,  T::CubicOut, T::PartCubicIn, T::PartCubicOut, T::Multipoint,     T::Parabola,
        T::BlossIn,  T::BlossOut, T::PartBlossIn, T::PartBlossOut};
    if (segmentType == RCL::SEG_NONE || segmentType == RCL::SEG_UNKNOWN)
        return RSC::LoadTxt(0, TXT::NoValue);
    if (segmentType == RCL::SEG_CORNER)
        return Text(T::Corner);
    return segmentType >= RCL::SEG_LINE && segmentType <= RCL::SEG_BLOSS_3 ? Text(NAMES[segmentType - RCL::SEG_LINE])
                                                                           : StringC();
}
} // namespace VK
