#pragma once

#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Toolbox/Text.h"

#include <memory>

// The reflectors of a measurement configuration: the list with NEW, EDIT and DEL.
namespace WBL {
using ReflectorDefT = WPI::MeasConfigC::ReflectorDefinitionC;

// One that the user has made; only these can be changed
bool IsUserReflector(const ReflectorDefT&);

// Its kind follows from the type.
ReflectorDefT MakeUserReflector(const StringC& name, const StringC& creator, double constant, long type);

struct ReflectorRowT {
    ReflectorDefT definition;

    // In the user's language
    StringC name;
};

// By name, the reflectorless one last
class ReflectorListIteratorC : public GUI::RowListIteratorC<ReflectorRowT> {
public:
    // Activate: every change is in force in the instrument at once. The configuration is not owned
    explicit ReflectorListIteratorC(WPI::MeasConfigC* = nullptr, bool activate = false);

    // And stands on the reflector in use
    void SetConfig(WPI::MeasConfigC*);
    WPI::MeasConfigC* GetConfig() const { return m_poConfig; }
    bool SelectConfigured();

    // The name in the configuration
    const StringC& GetUniqueStr() const override;
    bool SearchUnique(const StringC& name, bool nearest) override;

    // The current one is in use from now on
    bool AcceptCurrent();

    // The new one becomes current; a reflector of that name is replaced
    void AddDefinition(const ReflectorDefT&);

    // Also under a new name; stays in use when it was
    void ReplaceCurrent(const ReflectorDefT&);

    // In any language
    bool NameExists(const StringC&, bool includeCurrent);
    bool IsUserListFull();

    // The one before it becomes current. One in use gives way to the first of the configuration
    bool Delete() override;

protected:
    void Fill() override;
    const StringC& GetKey(const ReflectorRowT& row) const override { return row.name; }

private:
    void Activate();

    WPI::MeasConfigC* m_poConfig;
    const bool m_bActivate;
};

// CONT takes the current reflector
class ReflectorManagementControllerC : public GUI::ControllerC {
public:
    explicit ReflectorManagementControllerC(ReflectorListIteratorC&);
    ~ReflectorManagementControllerC() override;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;

    // Somewhere such a list is open
    static bool IsAnyOpen() { return s_iOpen > 0; }

private:
    void SetOpen(bool);
    void New();
    void Edit();
    void Delete();

    ReflectorListIteratorC& m_oReflectors;
    bool m_bIsOpen = false;
    static int s_iOpen;
};

// Command 608: works on the configuration in force
class ReflectorManagementAppC : public GUI::SingleControllerAppC {
public:
    ReflectorManagementAppC();
    ~ReflectorManagementAppC() override;

private:
    WPI::MeasConfigC m_oConfig;
    std::unique_ptr<ReflectorListIteratorC> m_poReflectors;
};
} // namespace WBL
