#pragma once

#include "Toolbox/Observer.h"
#include "Toolbox/RefCounter.h"

namespace GUI {
// The values behind a screen. Counted: whoever holds it uses UTL::RefPtrC or a ModelHandlerC.
class ModelC : public UTL::RefCounterC {
public:
    // False at first
    void Modified(bool bModified = true) { m_bModified = bModified; }
    bool IsModified() const { return m_bModified; }

    // For the model's own events; models need no second one
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    bool m_bModified = false;
    OBS::SubjectC m_oSubject;
};

// Holds one model
class ModelHandlerC {
public:
    virtual ~ModelHandlerC() = default;

    // False: refused, the old one stays; null lets go
    virtual bool SetModel(ModelC* poModel)
    {
        m_poModel = poModel;
        return true;
    }

    ModelC* GetModel() const { return m_poModel.Get(); }

    // Null when there is none or another class
    template <class M>
    M* GetModelAs() const
    {
        return dynamic_cast<M*>(GetModel());
    }

private:
    UTL::RefPtrC<ModelC> m_poModel;
};
} // namespace GUI
