#pragma once

#include "Applications/Common/Trellan/Shell/Model.h"
#include "Screenkit/Controller.h"

namespace VKE {
// The parts of a road, in the order in which they are checked
enum class PartT { Plan, Profile, Sections };

struct ConversionResultT {
    bool isDone = false;

    // The user wants to correct it.
    std::optional<PartT> faulty{};
};

// Checks the road and writes it into the job of the settings, or into a new one where they say so. Passed: the user
// has been through the findings of that part, and wants it as it is
ConversionResultT ConvertXMLToMQX(const VKEditorModelC&, std::optional<PartT> passed = {});

// Without any check or message: the road, or as much of it as the content says. False or std::exception: it failed
bool ConvertToMQX(const VKEditorModelC&, ODM::DbDatabaseC& job, const StringC& jobName);

// Chooses job and content; CONT hands over to the function.
std::unique_ptr<GUI::ControllerC> MakeConversionController(VKEditorModelC&, std::function<void()> convert);
} // namespace VKE
