#pragma once

#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Configurator.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Registry/Commands.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TabbedDialog.h"

// Works the screens of settings by the labels of their lines.
class TestSettingsC : public TestMeasuringC {
protected:
    using L = GUI::ComboLineCtrlC;

    TestSettingsC() { m_iPace = 10; }

    void Open(unsigned long command)
    {
        On([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
    }

    static bool IsOffered(unsigned long command)
    {
        return Do([=] { return ABL::CommandFactoryContainerC::GetFactory(command)->IsAvailable(); });
    }

    static void Give(unsigned long property, bool has = true)
    {
        CCF::CommonConfiguratorC::c_poInstance->getSensorTypeProperties()->setProperty(property, has);
    }

    // Before the instrument is switched on
    static void Fit(const char* option, bool isFitted)
    {
        BSS::UTI::RegistryC::Instance().SetString("Configuration", option, isFitted ? "1" : "0");
    }

    template <class Settings = WPI::MeasConfigC>
    static Settings InForce()
    {
        Settings settings;
        if constexpr (requires { settings.Get(); })
            settings.Get();
        else
            settings.get();
        return settings;
    }

    // What the line shows; "no line" where there is none
    static StringC Value(const StringC& label)
    {
        return Do([&]() -> StringC {
            auto* const line = FindLine(label);
            if (!line || line->IsInvisible())
                return L"no line";
            if (auto* const slider = line->GetSliderInputCtrl())
                return std::to_wstring(slider->GetValue());
            if (auto* const choice = dynamic_cast<GUI::ChoiceCtrlC*>(line->GetInputCtrl()))
                return choice->GetShownText();
            return dynamic_cast<GUI::EditCtrlC&>(*line->GetInputCtrl()).GetString();
        });
    }

    static bool IsEditable(const StringC& label)
    {
        return Do([&] { return FindLine(label) && FindLine(label)->GetCtrlState() == L::CS_ReadWrite; });
    }

    static void Focus(const StringC& label)
    {
        if (!Do([&] { return FindLine(label) && FindLine(label)->SetFocus(); }))
            throw std::runtime_error(UTL::ToUtf8(label) + " cannot be changed: " + Failure().message());
    }

    // Once round the list
    static std::vector<StringC> Entries(const StringC& label)
    {
        Focus(label);
        std::vector<StringC> entries;
        for (; entries.empty() || Value(label) != entries.front(); Press({GUI::KEY_RIGHT}))
            entries.push_back(Value(label));
        return entries;
    }

    static void Choose(const StringC& label, const StringC& entry)
    {
        Focus(label);
        for (int steps = 0; Value(label) != entry; ++steps) {
            if (steps == 20)
                throw std::runtime_error(UTL::ToUtf8(label + L" has no " + entry));
            Press({GUI::KEY_RIGHT});
        }
    }

    static void Fill(const StringC& label, const StringC& text)
    {
        Focus(label);
        Enter(text);
    }

    static void Cont() { Press({GUI::KEY_F1}); }
    static void Quit() { Press({GUI::KEY_SHIFT, GUI::KEY_F6}); }
    static void NextPage() { Press({GUI::KEY_F6}); }

    // To the message that is awaited
    static void Answer(const StringC& message, const StringC& key)
    {
        Expect(message);
        const auto keys = Screen().keys;
        const auto index = std::ranges::find(keys, key) - keys.begin();
        if (index >= 6)
            throw std::runtime_error(UTL::ToUtf8(message + L" has no " + key));
        Press({static_cast<unsigned short>(GUI::KEY_F1 + index)});
    }

private:
    struct TreeT : GUI::WidgetC {
        using WidgetC::GetChildrenOf;
    };

    static L* FindLine(const StringC& label)
    {
        auto* const controller = GUI::DesktopC::GetCurrentController();
        if (!controller)
            throw std::runtime_error("No screen has " + UTL::ToUtf8(label) + ": " + Failure().message());
        auto* page = controller->GetActiveDialog();
        if (auto* const tabs = dynamic_cast<GUI::TabbedDialogC*>(page))
            page = tabs->GetDialogAtTabIndex(tabs->GetActivePage());
        for (auto* const child : TreeT::GetChildrenOf(*page)) {
            if (auto* const line = dynamic_cast<L*>(child); line && line->GetLabelStr() == label)
                return line;
        }
        return nullptr;
    }
};
