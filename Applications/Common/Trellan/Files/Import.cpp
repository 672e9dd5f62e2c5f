#include "Applications/Common/Trellan/Files/Import.h"

#include "Common/LineToolkit/Geometry/QzfRoadFile.h"
#include "Common/LineToolkit/Screens/ImportReference.h"
#include "Screenkit/Opener.h"

namespace VKE {
namespace {
using GTK::QzfFaultT;
using std::filesystem::path;

// False after a fault, which the user is told; another kind of file with the message given
bool Check(const std::optional<QzfFaultT>& fault, const path& file, const ABL::MessageIdT& otherKind)
{
    if (!fault)
        return true;
    const StringC name = UTL::FromUtf8(file.filename().string());
    const StringC place = UTL::Format(LoadText(T::QzfPlace), fault->line, name);
    if (fault->kind == QzfFaultT::Record)
        ABL::ShowMessage(M::QzfRecord, place);
    else if (fault->kind == QzfFaultT::Element)
        ABL::ShowMessage(M::QzfElement, UTL::Format(LoadText(T::QzfElementPlace), place));
    else
        ABL::ShowMessage(fault->kind == QzfFaultT::Header ? otherKind : M::QzfNotOpened, name);
    return false;
}

GTK::RoadFilesT GetQzfFiles()
{
    const GTK::FileChoiceT files{.relativePath = L"QZF", .showsExtensions = true};
    return {files, files,
            [](const path& file, GTK::GtkReference2DC& plan) {
                return Check(GTK::ReadQzfAlignment(file, plan), file, M::QzfNoAlignment);
            },
            [](const path& file, double start, GTK::GtkReference2DC& profile) {
                return Check(GTK::ReadQzfProfile(file, start, profile), file, M::QzfNoProfile);
            }};
}

class ImportControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    explicit ImportControllerC(VKEditorModelC& model) : OpenerC(APPLICATION), m_oModel(model)
    {
        m_poSource->SetFilter({.only2D = false, .polylinesOnly = false, .linesAndArcsOnly = false});
        m_poSource->SetChainageFormat(model.GetConfig().chainageFormat);
        HideFunctionKey(SHF2);
    }

private:
    void OnControllerActivated() override
    {
        const GTK::ImportOptionsT options{
            .toMeasJob = false, .roadJobKind = long(m_oModel.GetConfig().jobType), .roadFiles = GetQzfFiles()};
        Open(std::make_unique<GTK::GtkImportReferenceControllerC>(*m_poSource, options), [this](auto&, long code) {
            if (code == EC_KEY_CONT)
                Import(*m_poSource->GetReferenceGeometry());
        });
    }

    // Read back from the file, the elements are rid of all that tied them to their source.
    void Import(const GTK::GtkReference2DC& reference)
    {
        const bool isImported = m_oModel.Change([&](RoadT& road) {
            road.alignment.CopyFromReference(reference);
            road.spiralKind = reference.ContainsOnlyLinesAndArcs() ? road.spiralKind : reference.GetSpiralType();
            return true;
        });
        ABL::ShowMessage(isImported && m_oModel.Open(path(m_oModel.GetFile())) ? M::Imported : M::NotImported,
                         reference.GetName());
    }

    VKEditorModelC& m_oModel;
    const UTL::RefPtrC<GTK::GtkModelC> m_poSource = UTL::MakeRef<GTK::GtkModelC>();
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeImportController(VKEditorModelC& model)
{
    return std::make_unique<ImportControllerC>(model);
}
} // namespace VKE
