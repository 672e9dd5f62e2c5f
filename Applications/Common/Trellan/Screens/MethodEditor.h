#pragma once

#include "Applications/Common/Trellan/Screens/FieldPage.h"
#include "Applications/Common/Trellan/Screens/MapView.h"

namespace VKE {
struct MethodT {
    short id; // as the settings keep it
    unsigned short name;
    FieldsT inputs;
};

// Edits an element or a vertex by one of several methods: a page of inputs, one with all values, and the drawing.
class MethodEditorC : public MapViewControllerC {
protected:
    struct LayoutT {
        unsigned short help;
        std::vector<MethodT> methods;
        FieldsT details;
        InputPageC::ToolsT tools;

        // Of the settings. One that is not offered gives way to the first.
        short* method;
    };

    MethodEditorC(VKEditorModelC&, bool hasMapSettings, LayoutT);

    // The values that it opens with, and that RESET brings back
    virtual ValuesC Reset() = 0;

    // All values that follow from the inputs of the method. Empty: they are refused, and the user has been told
    virtual std::optional<ValuesC> Compute(std::size_t method, const ValuesC&) = 0;

    // Puts the result into the road or template. False: the editor stays open
    virtual bool Accept() = 0;

    // Above the method, with ids from this one on
    static constexpr long ID_Head = F_COUNT + 1;
    virtual void AddHeadLines(GUI::StandardDialogC&) {}

    // On the details, and on the inputs when it is wanted there; the key goes round the formats.
    void OfferGradeFormat(short key, bool onInputPage);

    InputPageC& m_oInput;
    FieldPageC& m_oDetails;

private:
    void OnControllerActivated() override;
    bool MayLeavePage() override;
    void OnF1Pressed() override;

    std::size_t GetMethodIndex() const;
    void Restart();
    void ShowValues();
    void AddMethodLine();
    void OnMethodChanged(unsigned short event, unsigned long);
    void ShowGradeKey();
    bool Apply();

    const LayoutT m_oLayout;
    ValuesC m_oValues;

    // The lines hold something that the values don't follow from yet.
    bool m_bTyped = false;

    short m_nGradeKey = FK_NONE;
    bool m_bGradeKeyOnInput = false;
    OBS::MultipleObserverC m_oMethodObserver{&MethodEditorC::OnMethodChanged, this};
    OBS::ObserverC m_oOrderObserver{[this](unsigned short, unsigned long) { m_oInput.Take(m_oValues), ShowValues(); }};
};
} // namespace VKE
