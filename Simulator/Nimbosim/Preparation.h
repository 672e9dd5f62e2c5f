#pragma once

#include <QString>
#include <QStringList>

// Prepared data, see Common/Samples/Sample.h. Each function answers a message when it fails, else nothing.

// All samples, onto the card; says on standard output what was laid and what was there already.
QString LayAllSamples();

// The file name.ini beside a key sequence name.keys, if there is one. Its section [Prepare] names `Samples` and
// `Steps`; the other sections are settings of the simulator.
class PreparationC {
public:
    static bool IsNeeded(const QString& strSequence);

    // Before the instrument is switched on: settings and samples
    QString Begin(const QString& strSequence);

    // In the screen thread, before the first key
    QString RunSteps() const;

private:
    QStringList m_oSteps;
};
