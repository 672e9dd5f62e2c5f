#include "Appframe/Settings/ConfigScreens.h"
#include "Appframe/Settings/Interfaces.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

namespace ABL {
namespace {
using L = GUI::ComboLineCtrlC;

// On or off, port and device of one interface
template <class ModelT>
class InterfaceControllerC : public ConfigControllerC {
protected:
    InterfaceControllerC(unsigned short title, unsigned short interfaceId, GUI::ValueT use)
    {
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        dialog->SetTitleTok(title);
        GUI::AddLine(*dialog, {.id = 1,
                               .kind = L::IC_ComboBox,
                               .label = TXT::UseInterface,
                               .value = std::move(use),
                               .choices = {{TXT::No, 0}, {TXT::Yes, 1}}});
        m_oPort.AddToDialog(dialog.get());
        m_oPort.SetInterfaceConfigID(interfaceId);
        AddDialog(0, std::move(dialog), true);
    }

    virtual unsigned char GetModelPort() const = 0;
    virtual void SetModelPort(unsigned char) = 0;

public:
    void OnControllerActivated() override
    {
        ConfigControllerC::OnControllerActivated();
        m_oPort.GetConfigModel()->SetConfigSetProxy(GetModelAs<ModelT>()->GetConfigSetProxy());
        m_oPort.SetPort(GetModelPort());
    }

    void OnF1Pressed() override
    {
        const bool isUsed = GUI::GetLine(dynamic_cast<GUI::StandardDialogC&>(*GetDialog(0)), 1)->GetSelectedId() == 1;
        if (isUsed && !m_oPort.CheckInput())
            return;
        if (isUsed && m_oPort.GetPort() != GetModelPort()) {
            SetModelPort(m_oPort.GetPort());
            GetModelAs<ModelT>()->Modified(true);
        }
        ConfigControllerC::OnF1Pressed();
    }

private:
    EditPortDeviceCtrlC m_oPort;
};

template <class ModelT, unsigned short Title, unsigned short InterfaceId>
class PortInterfaceC : public InterfaceControllerC<ModelT> {
public:
    PortInterfaceC() : PortInterfaceC(new ModelT) {}

protected:
    unsigned char GetModelPort() const override { return m_poModel->m_ucPort; }
    void SetModelPort(unsigned char port) override { m_poModel->m_ucPort = port; }

private:
    explicit PortInterfaceC(ModelT* model)
        : InterfaceControllerC<ModelT>(Title, InterfaceId, &model->m_bOn), m_poModel(model)
    {
        this->SetModel(model);
    }

    ModelT* m_poModel;
};

class InternetInterfaceC : public InterfaceControllerC<SerialNetConfModelC> {
public:
    InternetInterfaceC() : InternetInterfaceC(new SerialNetConfModelC) {}

protected:
    unsigned char GetModelPort() const override { return m_poModel->GetConfig().m_uiRS232PortNum; }
    void SetModelPort(unsigned char port) override
    {
        auto item = m_poModel->GetConfig();
        item.m_uiRS232PortNum = port;
        m_poModel->SetConfig(item);
    }

private:
    explicit InternetInterfaceC(SerialNetConfModelC* model)
        : InterfaceControllerC(TXT::Internet, 2015,
                               {[model] { return model->GetConfig().m_bInUse; },
                                [model](bool use) {
                                    auto item = model->GetConfig();
                                    item.m_bInUse = use;
                                    model->SetConfig(item);
                                }}),
          m_poModel(model)
    {
        SetModel(model);
    }

    SerialNetConfModelC* m_poModel;
};

ControllerFactoryC<PortInterfaceC<ConfigZephAntennaModelC, TXT::ZephAntenna_8525, 2132>, 17> s_oAntenna;
ControllerFactoryC<PortInterfaceC<ConfigExportToJobModelC, TXT::ExportJob, 2014>, 410> s_oExport;
ControllerFactoryC<InternetInterfaceC, 431> s_oInternet;
} // namespace
} // namespace ABL
