#pragma once

// The user's changes to a settings file that he may not write, in a file of his own. See ini::SetOverlayFolder.

#include <string>
#include <string_view>

namespace ini
{

class CDocument;

std::string OverlayOf(std::string_view file); // empty where there is none for this file

// What makes one document of another; deleted keys are marked.
CDocument Difference(const CDocument& from, const CDocument& to);
void Apply(const CDocument& difference, CDocument& document);

} // namespace ini
