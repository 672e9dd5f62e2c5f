#pragma once

#include "Appframe/Jobs/OpenJob.h"
#include "Common/RCL/Loader.h"
#include "Common/Veltrak/Design/RoadLayer.h"

namespace VK {
// Makes the road application's layers and stringlines, with the project's setting for expanded lines
class RoadLoaderC : public RCL::LoaderC {
public:
    GMP::RefCountPtrC<RCL::StringlineC> LoadStringline(ODM::DbDatabaseC*, const char* path, const ODM::DbFeatureRefC&,
                                                       unsigned long roles) const override;
    GMP::RefCountPtrC<RCL::LayerC> LoadLayer(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&,
                                             const char* path) const override;

protected:
    RCL::LayerC* CreateLayer() const override { return new RoadLayerC; }
    RCL::StringlineC* CreateStringline(unsigned long) const override { return new RoadStringlineC; }

    // The centreline's
    virtual unsigned long DetermineChainageStringlineId(const RCL::LayerC& layer) const
    {
        return layer.GetCentrelineId();
    }
};

// Makes the job's index points where they are missing; answers their folder. Throws ODM::DbErrorC.
std::string PrepareIndexPoints(ABL::OpenJobT&);

// All layers of a job. A failure of the job is told, and gives none.
std::vector<RoadLayerPtrT> LoadLayers(const RCL::LoaderC&, ABL::OpenJobT&);
} // namespace VK
