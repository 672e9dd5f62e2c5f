#pragma once

#include <QString>

// Makes the folders that stand for the instrument's memories and hands them to the path map.
// A message when that fails, else empty.
QString PrepareDataFolders();

QString GetMacroFolder();

// Those that come with the source, else the user's own
QString GetSequenceFolder();
bool IsProjectSequence(const QString& strFile);

QString GetScreenshotFolder();
