#pragma once

class QLockFile;

// Whether another program that lives holds the lock; else it is taken, as far as there is room for its file.
bool IsHeldByAnother(QLockFile& oLock);
