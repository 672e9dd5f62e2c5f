#pragma once

#include "Applications/Common/Trellan/Screens/CheckedList.h"
#include "Screenkit/Controls/ManagedComboBox.h"

namespace VKE {
// The templates of the road
std::unique_ptr<GUI::ControllerC> MakeTemplatesController(VKEditorModelC&);

// Chooses one of them; its list is that screen.
class TemplateComboBoxC : public GUI::ManagedComboBoxC {
public:
    explicit TemplateComboBoxC(VKEditorModelC&);

    void Select(const StringC& name);

    // Null: there is none
    const TemplateDataC* GetSelected() const;

private:
    const VKEditorModelC& m_oModel;
    RowsC m_oRows;
};

// Which template holds at which chainage
std::unique_ptr<CheckedListC> MakeXSectionsController(VKEditorModelC&);
} // namespace VKE
