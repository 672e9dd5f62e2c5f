#pragma once

#include "Common/RCL/Dtm.h"
#include "Common/RCL/Layer.h"

namespace RCL {
// Which features of a job are layers, and which are terrain models
ODM::DbFilterT<ODM::DbFeatureC> IsLayer();
ODM::DbFilterT<ODM::DbFeatureC> IsDtm();

// Makes layers, stringlines and terrain models of a job's features. Applications derive their own classes and make them
// in the Create functions. What is no such feature, or has no stations, is answered by null or left out; a failure of
// the job is thrown.
class LoaderC {
public:
    virtual ~LoaderC() = default;

    // `path`: the folder with the job; `roles`: of the stringline in its layer, see ODM::DbFeatureRelationC::RoleT
    virtual GMP::RefCountPtrC<StringlineC> LoadStringline(ODM::DbDatabaseC* database, const char* path,
                                                          const ODM::DbFeatureRefC& feature, unsigned long roles) const;
    virtual GMP::RefCountPtrC<LayerC> LoadLayer(ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature,
                                                const char* path) const;
    virtual void LoadLayerCollection(ODM::DbDatabaseC* database, const char* path,
                                     CollectionC<GMP::RefCountPtrC<LayerC>>& layers) const;
    virtual GMP::RefCountPtrC<DtmC> LoadDtm(const ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature) const;
    virtual void LoadDtmCollection(const ODM::DbDatabaseC* database,
                                   CollectionC<GMP::RefCountPtrC<DtmC>>& models) const;

protected:
    virtual LayerC* CreateLayer() const { return new LayerC; }
    virtual StringlineC* CreateStringline(unsigned long) const { return new StringlineC; }
    virtual DtmC* CreateDtm() const { return new DtmC; }
};
} // namespace RCL
