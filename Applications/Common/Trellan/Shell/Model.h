#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/Common/Trellan/Road/RoadFile.h"
#include "Applications/Common/Trellan/Shell/Config.h"
#include "Applications/Common/Trellan/Shell/Ids.h"

namespace VKE {
// The open road and the settings. The road is always what its file holds. What goes wrong is told to the user.
class VKEditorModelC {
public:
    ConfigModelC& GetConfig() const { return *m_poConfig; }
    const RoadT& GetRoad() const { return m_oRoad; }
    const std::filesystem::path& GetFile() const { return m_oFile; }

    // False: the road before stays open
    bool Open(const std::filesystem::path&);
    void Close();

    // Edits a copy of the road, which takes its place once it is written. The edit answers false to give up.
    bool Change(const std::function<bool(RoadT&)>& edit);

    // False: the file has come back with the card in another version, which is open now. Every editor closes.
    bool IsFileOwn();
    void SetOnReplaced(std::function<void()> closeEditors) { m_fnOnReplaced = std::move(closeEditors); }

    // As the user reads it: behind the equations, in his format
    StringC FormatChainage(double internal) const;

    // Already behind the equations
    StringC FormatShownChainage(double chainage) const;

private:
    const UTL::RefPtrC<ConfigModelC> m_poConfig = UTL::MakeRef<ConfigModelC>();
    RoadT m_oRoad;
    std::filesystem::path m_oFile;

    // Of the file, as read or written last. Cards keep its time in steps of two seconds only.
    std::string m_strBytes;
    std::function<void()> m_fnOnReplaced = [] {};
};

inline bool IsYes(ABL::AnswerT answer)
{
    return answer == ABL::AnswerT::MBR_Yes;
}

// A message with keys of its own; answers the one pressed, FK_NONE for ESC.
struct AnswerKeyT {
    FncKeys key;
    GUI::TextT label;
    bool isEnabled = true;
};
FncKeys Ask(const ABL::MsgDefC&, std::initializer_list<AnswerKeyT>);

// ALL or ONE; empty: ABORT
std::optional<bool> AskMovesAll(const ABL::MessageIdT&, bool offersOne = true);
} // namespace VKE
