#pragma once

#include "Baselink/Config.h"
#include "Baselink/Files/ArchiveFile.h"

// What sets and archives do for the loans of Loan.h.
namespace CCF::LND {
// Turns a copy of an active set's record into what its file is to hold.
void PutBack(ConfigBaseC& oCopy);

// Another set has come into force: this is the user's record now.
void SetUsers(const ConfigBaseC&);

// Turns the values of an archive as its file has them into those in force.
void Overlay(const std::string& strFile, const CPI::ArchiveKeyT&, CPI::ArchiveRecordT&);

// Turns values to be stored into what the file is to hold.
void KeepOutOfFile(const std::string& strFile, const CPI::ArchiveKeyT&, CPI::ArchiveRecordT&);
} // namespace CCF::LND
