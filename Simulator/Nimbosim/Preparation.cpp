#include "Simulator/Nimbosim/Preparation.h"

#include "Baselink/Files/IniFile.h"
#include "Baselink/Registry.h"
#include "Common/Samples/Sample.h"

#include <QFile>
#include <QFileInfo>
#include <cstdio>

namespace {
constexpr const char* PREPARE = "Prepare";

QString Try(const std::function<void()>& fnWork)
{
    try {
        fnWork();
        return {};
    } catch (const std::exception& oError) {
        return QString("The prepared data is not complete. ") + oError.what();
    }
}

QStringList GetNames(const BSS::UTI::IniFileC& oFile, const char* szList)
{
    const std::string* const pList = oFile.Find(PREPARE, szList);
    return QString::fromStdString(pList ? *pList : "").split(' ', Qt::SkipEmptyParts);
}

QString GetFile(const QString& strSequence)
{
    const QFileInfo oSequence(strSequence);
    return oSequence.path() + "/" + oSequence.completeBaseName() + ".ini";
}

void TakeSettings(const BSS::UTI::IniFileC& oFile)
{
    for (const std::string& strSection : oFile.GetSections()) {
        for (const auto& [strName, strValue] : oFile.GetValues(strSection)) {
            if (strSection != PREPARE && !BSS::UTI::RegistryC::Instance().SetString(strSection, strName, strValue))
                throw std::runtime_error("The setting " + strName + " cannot be stored.");
        }
    }
}
} // namespace

QString LayAllSamples()
{
    return Try([] {
        for (const std::string& strName : SMP::GetSampleNames())
            std::printf("Sample %s: %s\n", strName.c_str(),
                        SMP::Lay(strName) ? "laid on the card" : "left out, the card has a file or job of its name");
        std::fflush(stdout);
    });
}

bool PreparationC::IsNeeded(const QString& strSequence)
{
    return !strSequence.isEmpty() && QFile::exists(GetFile(strSequence));
}

QString PreparationC::Begin(const QString& strSequence)
{
    m_oSteps.clear();
    if (!IsNeeded(strSequence))
        return {};
    QFile oText(GetFile(strSequence));
    BSS::UTI::IniFileC oFile;
    if (!oText.open(QIODevice::ReadOnly) || !oFile.Parse(oText.readAll().toStdString()))
        return oText.fileName() + " cannot be read as settings.";
    m_oSteps = GetNames(oFile, "Steps");
    return Try([&] {
        TakeSettings(oFile);
        for (const QString& strSample : GetNames(oFile, "Samples"))
            SMP::Lay(strSample.toStdString());
    });
}

QString PreparationC::RunSteps() const
{
    return Try([this] {
        for (const QString& strStep : m_oSteps)
            SMP::GetStep(strStep.toStdString())();
    });
}
