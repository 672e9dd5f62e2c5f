#pragma once

#include "Baselink/Hardware.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "NimboCore/Sensor/Config.h"
#include "Obsrecords/Position.h"
#include "Shapecalc/Point3D.h"

// What the samples of the road and of its variants prepare in the running instrument
namespace VK {
// On the card, where the design is, as the project used last
inline void AddSampleProject(const StringC& name, const JobT& survey, unsigned long variant, const StringC& design)
{
    constexpr DeviceT CARD = ABL::AppSystemInfoC::DEV_Card;
    if (!BSS::HAL::SimulationC::Instance().IsMemoryAvailable(1))
        throw std::runtime_error("The project of the sample needs the memory card, which is not inserted.");
    const SessionC session;
    ProjectInfoC jobs;
    jobs.dataJob = jobs.measJob = survey;
    jobs.designJobs[variant] = {design, CARD};
    ProjectManagerC& projects = *ProjectManagerC::Instance();
    if (!projects.AddNewProject({{name, CARD}, {}, {}}, jobs) || !projects.ReadProjectInfo())
        throw std::runtime_error("The project of the sample cannot be made.");
    projects.UpdateLastUsedTime();
}

// The circle is on north, the instrument 1.5 m high, and the telescope is aimed by hand.
inline void SetSampleStation(const GMP::Point3DC& place, float poleHeight)
{
    WPI::InstrumentSetupC setup;
    setup.Get();
    setup.SetStationPosition({SDI::LOCAL_GRID, {place.GetY(), place.GetX(), place.GetZ()}});
    setup.SetStationId(L"S1");
    setup.SetInstrumentHeight(1.5F);
    setup.SetDeltaAzimuthCorrection(0);
    WPI::MeasConfigC config;
    config.Get();
    config.SetQTKMode(SDI::WMXMeasDataC::AM_Off);
    config.SetEDMMode(SDI::WMXMeasDataC::EM_Fast);
    config.SetReflectorHeight(poleHeight, SDI::WMXMeasDataC::DS_Entered);
    if (!setup.Activate() || !config.Activate())
        throw std::runtime_error("The station of the sample cannot be set.");
}
} // namespace VK
