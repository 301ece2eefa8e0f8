/*
 * Converts between files and property trees by way of text in memory. Exceptions while loading are
 * logged and give no document; those while writing go to the caller.
 */
#include "lib/assets/xml_tool.h"

#include <boost/property_tree/xml_parser.hpp>
#include <sstream>

namespace M {

namespace {

constexpr std::string_view emptyDocument = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<root></root>";

}

std::optional<MXMLTool::Document> MXMLTool::loadXmlDocument(Folder folder, std::string_view path, bool createable) {
  try {
    std::optional<std::string> text = Files::Read(folder, path);
    if (!text && !createable) return {};
    // Fills text too, so the new document is parsed below like one that was there.
    if (!text) Files::Write(folder, path, text.emplace(emptyDocument));
    std::istringstream in(*text);
    Document document;
    read_xml(in, document, boost::property_tree::xml_parser::trim_whitespace);
    return document;
  } catch (const std::exception& error) {
    Log(Level::Error, "Error Loading " + std::string(path) + ":\n" + error.what());
    return {};
  }
}

void MXMLTool::writeXmlDocument(Folder folder, std::string_view path, const Document& document) {
  std::ostringstream out;
  // An indent of 0 puts no line breaks or padding between elements.
  write_xml(out, document, boost::property_tree::xml_writer_make_settings<std::string>(' ', 0, "UTF-8"));
  Files::Write(folder, path, out.str());
}

}
