#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DbHelpers.h"
#include "Applications/WMX/Dravik/Messages.h"
#include "Common/MessageLink/BlockDownload.h"

namespace DVK {
// Files to and from the machine PC in numbered parts: a job or a zip of jobs, a configuration set, the coordinate
// systems. One upload and one download can be under way; part 1 begins anew. Each function answers with the message
// to be sent.
class TransferC {
public:
    enum class KindT { Job, CnfSet, TrfSet };

    // The name is that of a job's file, in part 1. Nothing: the part is taken
    std::optional<ComProtocolC> Upload(KindT, const std::string& name, U16 parts, U16 part, const BlockT&);

    // The name is that of a job's file or of a configuration set in UTF-8, in part 1.
    ComProtocolC Download(KindT, const std::string& name, U16 part);

private:
    using ErrorT = std::optional<ComProtocolC>;

    // Where the bytes lie between the parts; it goes with this object.
    class FileC {
    public:
        FileC(KindT, bool isUpload, const std::string& jobFile);
        ~FileC();
        FileC(const FileC&) = delete;
        FileC& operator=(const FileC&) = delete;

        // False: the card that it belongs to has been taken out, or it never had a place.
        bool IsThere() const;

        const KindT kind;
        const ABL::AppSystemInfoC::eDevicesT jobDevice;
        std::filesystem::path path;
    };

    ErrorT BeginUpload(KindT, const std::string& name);
    ErrorT BeginDownload(KindT, const std::string& name);
    static ErrorT Install(const FileC&);
    static ErrorT Fetch(const FileC&, const std::string& name);

    std::optional<FileC> m_oUpload;
    unsigned long m_ulExpectedPart = 0;
    std::optional<FileC> m_oDownload;
    MLK::BlockDownloadC m_oBlocks;
};
} // namespace DVK
