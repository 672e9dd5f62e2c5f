#include "Screenkit/Help.h"

#include "Baselink/Files/File.h"
#include "Baselink/Loader.h"

#include <algorithm>
#include <sstream>
#include <vector>

namespace GUI {
namespace {
struct HelpT {
    StringC strTitle;
    StringC strTab;
    StringC strText;
};

// In the order of the file
const std::vector<HelpT>& GetHelps()
{
    static const auto& s_vecHelps = *new std::vector<HelpT>([] {
        std::string strText;
        BSS::BIO::LoadFile(LOD::LibraryC::GetFolder() / "texts/helps.txt", strText);
        std::wistringstream oLines(UTL::FromUtf8(strText));
        std::vector<HelpT> vecHelps;
        for (HelpT o; std::getline(std::getline(std::getline(oLines, o.strTitle, L'\t'), o.strTab, L'\t'), o.strText);)
            vecHelps.push_back(o);
        return vecHelps;
    }());
    return s_vecHelps;
}

// A "*" at its end stands for anything.
bool Fits(const StringC& strText, const StringC& strPattern)
{
    return strPattern.ends_with(L'*') ? strText.starts_with(strPattern.substr(0, strPattern.size() - 1))
                                      : strText == strPattern;
}

// Behind its full stop or line break, with the blank that follows
std::size_t FindSentenceEnd(const StringC& strText, std::size_t unBegin)
{
    const std::size_t unStop = std::min(strText.find(L". ", unBegin), strText.find(L".\n", unBegin));
    return unStop == strText.npos ? strText.size() : unStop + 2;
}

bool NameKeysOfSentence(StringC& strSentence, const std::function<StringC(const StringC&)>& findKey)
{
    std::size_t unBegin = 0;
    while ((unBegin = strSentence.find(L'{', unBegin)) != strSentence.npos) {
        const std::size_t unEnd = strSentence.find(L'}', unBegin);
        if (unEnd == strSentence.npos)
            return true;
        const StringC strKey = findKey(strSentence.substr(unBegin + 1, unEnd - unBegin - 1));
        if (strKey.empty())
            return false;
        strSentence.replace(unBegin, unEnd + 1 - unBegin, strKey);
        unBegin += strKey.size();
    }
    return true;
}
} // namespace

StringC FindHelp(const StringC& strTitle, const StringC& strTab)
{
    const auto& vecHelps = GetHelps();
    const auto it = std::ranges::find_if(
        vecHelps, [&](const HelpT& o) { return Fits(strTitle, o.strTitle) && Fits(strTab, o.strTab); });
    return it == vecHelps.end() ? StringC() : it->strText;
}

StringC NameKeys(const StringC& strHelp, const std::function<StringC(const StringC&)>& findKey)
{
    StringC strNamed;
    for (std::size_t unBegin = 0; unBegin < strHelp.size();) {
        const std::size_t unEnd = FindSentenceEnd(strHelp, unBegin);
        StringC strSentence = strHelp.substr(unBegin, unEnd - unBegin);
        if (NameKeysOfSentence(strSentence, findKey))
            strNamed += strSentence;
        unBegin = unEnd;
    }
    return UTL::Trim(strNamed);
}
} // namespace GUI
