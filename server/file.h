// Files that somebody may write by hand.
#pragma once
#include <boost/json/object.hpp>

namespace server {

namespace json = boost::json;

std::string ReadFile(const std::string& path);
json::object ReadObject(const std::string& path);  // whoever has made a slip is told the place

}
