#pragma once

#include "Toolbox/RefCounter.h"

namespace GUI {
class ModelC;
class ModelHandlerC;
} // namespace GUI
namespace OBS {
class SubjectC;
}

namespace GUI {
class ModelC : public UTL::RefCounterC {
public:
    // False at first
    void Modified(bool = true);
    bool IsModified() const;

    // For the model's own events; models need no second one
    OBS::SubjectC* GetSubject();
};

// Holds one model
class ModelHandlerC {
public:
    virtual ~ModelHandlerC();

    // False: refused, the old one stays; null lets go
    virtual bool SetModel(ModelC*);

    ModelC* GetModel() const;

    // Null when there is none or another class
    template <class M>
    M* GetModelAs() const;
};
} // namespace GUI
