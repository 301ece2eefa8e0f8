// node tools/names.js FILE…: fails when two classes of one name stand in one namespace, each in a file of its own. The
// linker would keep one constructor for both, and only inlining hides that.
const fs = require('fs');

const silent = /R"(\w*)\([^]*?\)\1"|"(\\.|[^"\\\n])*"|'(\\.|[^'\\\n])'|\/\/.*/g; // texts and comments
const openings = /\bnamespace ([\w:]*) ?{|\b(?:class|struct|union|enum) (\w+)(?: final)?(?: :[^;{}()]*)? {|[{}]/g;

// With their namespaces. What is local or nameless clashes with nothing.
function classesIn(file) {
  const code = fs.readFileSync(file, 'utf8').replace(silent, '');
  const found = [];
  const open = []; // for each brace the name of its namespace, or nothing
  for (const [text, namespace, type] of code.matchAll(openings)) {
    if (type && open.every(Boolean)) found.push([...open, type].join('::'));
    if (text === '}') open.pop();
    else open.push(namespace);
  }
  return found;
}

const homes = new Map();
let clashes = 0;
for (const file of process.argv.slice(2))
  for (const type of classesIn(file)) {
    const home = homes.get(type) || file;
    homes.set(type, home);
    if (home === file) continue;
    console.log(`${home} and ${file} both define ${type}: one of them needs another name.`);
    ++clashes;
  }
process.exit(clashes ? 1 : 0);
