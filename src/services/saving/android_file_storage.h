#pragma once
// The phone's folders and storage permissions. A call that fails is logged and gives an empty path or false.
#include <string>

namespace Plumo::AndroidFileStorage {

std::string InternalFilesPath(); // private to the application
std::string ExternalFilesPath();
std::string PreferredFilesPath();
std::string GetDataDirectoryPath(); // the folder above the internal files

bool FileExists(const std::string& path); // folders too
bool IsPermissionGranted(const std::string& name);
bool IsExternalStorageWritable();

} // namespace Plumo::AndroidFileStorage
