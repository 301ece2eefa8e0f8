// XML documents from and to the device's files.
#pragma once
#include <boost/property_tree/ptree.hpp>

#include "engine/app/files.h"

namespace M {

struct MXMLTool {
  using Document = boost::property_tree::ptree;  // attributes lie below "<xmlattr>"
  // None: there is no such file, or it can't be read. `createable`: a missing one is made, with an empty root.
  static std::optional<Document> loadXmlDocument(Folder folder, std::string_view path, bool createable = false);
  static void writeXmlDocument(Folder folder, std::string_view path, const Document& document);
};

}
