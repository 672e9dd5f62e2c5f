#include "Common/StationBase/Config/ConfigScreen.h"
#include "NimboCore/Sensor/Config.h"

namespace WBL {
namespace {
using SearchT = WPI::PrismSearchConfigC;

// What happens when the lock is lost; the windows of the same record stay as they are.
class ConfigPrismSearchModelC : public ABL::ConfigModelC {
public:
    unsigned char m_ucPrediction = 0;
    SearchT::SearchKindT m_eSearch = SearchT::SK_None;

    void Take(const SearchT& search)
    {
        m_ucPrediction = search.GetLossOfLockPredictionDuration();
        m_eSearch = search.GetLossOfLockSearchKind();
    }

    bool LoadConfigData() override
    {
        SearchT search;
        const bool isRead = search.Get(GetConfigSetProxy());
        Take(search);
        return isRead;
    }

    bool StoreConfigData() override
    {
        SearchT search;
        if (!search.Get(GetConfigSetProxy()))
            return false;
        search.SetLossOfLockPredictionDuration(m_ucPrediction);
        search.SetLossOfLockSearchKind(m_eSearch);
        return search.Activate(GetConfigSetProxy());
    }
};

class ConfigPrismSearchControllerC : public SettingsControllerC<ConfigPrismSearchModelC> {
public:
    ConfigPrismSearchControllerC()
    {
        auto& page = AddOnlyPage(TXT::AutomaticSearchTitle, TXT::AutomaticSearchHelp);
        page.AddText(TXT::AfterPrismIsLost);
        page.AddChoice(TXT::PredictFor, &Model().m_ucPrediction, {{L"1 s", 1}, {L"3 s", 3}, {L"5 s", 5}});
        page.InsertEmptyLine();
        page.AddText(TXT::AfterPrediction);
        page.AddChoice(TXT::SearchWith, &Model().m_eSearch,
                       {{TXT::NoSearch, SearchT::SK_None},
                        {TXT::SearchWithQtk, SearchT::SK_Qtk},
                        {TXT::SearchWithZenscan, SearchT::SK_Zenscan, IsFitted(NSC::DEV_FAST_SEARCH)},
                        {TXT::LastPoint, SearchT::SK_LastPoint}});
        SetFunctionKey(F5, TXT::DEFLT, [this] {
            Model().Take(SearchT());
            Model().Modified();
            RefreshActiveDialog();
        });
    }
};

const ScreenFactoriesC<ConfigPrismSearchControllerC, CMD::AutomaticSearch, CTR::AutomaticSearch>
    s_oFactories({TXT::CONFAutomaticSearch, TXT::AutomaticSearchMenu},
                 [] { return IsFitted(NSC::DEV_TARGET_RECOGNITION) && CCF::HasProperty(CCF::PROP_AUTOMATIC_SEARCH); });
} // namespace
} // namespace WBL
