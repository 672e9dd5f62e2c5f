#include "Appframe/Jobs/ConversionError.h"

#include "Appframe/Shell/Ids.h"
#include "Registry/Texts603.h"
#include "Screenkit/Desktop.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"
#include "Unitswap/GridModel.h"

namespace ABL {
namespace {
MSG::MessageT FindMessage(int kind, MSG::MessageT notConvertible, MSG::MessageT other)
{
    using E = CVT::ErrorC;
    switch (kind) {
    case E::EK_NO_SET:
    case E::EK_INCOMPLETE_SET:
    case E::EK_PROJECTION:
    case E::EK_DATUM:
    case E::EK_PROJECTED:
    case E::EK_DETERMINATION:
    case E::EK_GEOID_FILE:
    case E::EK_CSCS_FILE:
        return MSG::ConversionFailed;
    case E::EK_NOT_CONVERTIBLE:
        return notConvertible;
    case E::EK_OUTSIDE_PROJECTION:
        return MSG::OutsideProjection;
    case E::EK_NO_GEOID:
        return MSG::NoGeoidSeparation;
    case E::EK_NO_CSCS:
        return MSG::OutsideCscsModel;
    default:
        return other;
    }
}
} // namespace

StringC FindMissingModelFile()
{
    const auto check = [](const auto* model) {
        if (model)
            CVT::GridModelC::Load(model->GetFileName(), CVT::ErrorC::EK_NONE);
    };
    try {
        if (const auto set = CVT::GetActiveTransformationSet()) {
            check(set->GetGeoidModel());
            check(set->GetCSCSModel());
        }
        return {};
    } catch (const CVT::ErrorC& error) {
        return error.what_t();
    }
}

MsgDefC GetConversionFailedMessage(const StringC& missingFile)
{
    if (missingFile.empty())
        return {MSG::ConversionFailed, 0};
    using Box = GUI::MessageDialogC;
    return {Box::MT_Error,
            MSG::ConversionFailed,
            DATA_TEXTS,
            TXT603::ModelFileMissing,
            GUI::TextT::NoToken,
            Box::MBR_OK,
            missingFile.substr(missingFile.rfind(L'/') + 1)};
}

MsgDefC GetConversionMessage(const CVT::ErrorC& error, MSG::MessageT notConvertible, MSG::MessageT other)
{
    const auto message = FindMessage(error.GetKind(), notConvertible, other);
    if (message != MSG::ConversionFailed)
        return {message, 0};
    return GetConversionFailedMessage(error.what_t().empty() ? FindMissingModelFile() : error.what_t());
}

void ShowConversionError(const CVT::ErrorC& error, MSG::MessageT notConvertible, MSG::MessageT other)
{
    ShowMessage(GetConversionMessage(error, notConvertible, other));
}

void TellMissingModelFile(bool& isTold)
{
    if (!isTold && !FindMissingModelFile().empty()) {
        isTold = true;
        GUI::DesktopC::Post([] { ShowMessage(GetConversionFailedMessage()); });
    }
}
} // namespace ABL
