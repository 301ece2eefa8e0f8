// Files that outlive a power cut: the old one or the new one is there, and whole.
'use strict';
const fs = require('fs');

// null: there is none. One that can't be read is put aside.
function readKept(file, what, parse = JSON.parse) {
  if (!fs.existsSync(file)) return null;
  try {
    return parse(fs.readFileSync(file, 'utf8'));
  } catch (e) {
    const aside = `${file}.bad`;
    console.error(`error: ${file}, ${what}, can't be read and is now ${aside}: ${e.message}`);
    fs.renameSync(file, aside);
    return null;
  }
}

function writeKept(file, content) {
  const draft = fs.openSync(`${file}.new`, 'w', 0o600);
  try {
    fs.writeFileSync(draft, JSON.stringify(content));
    fs.fsyncSync(draft);
  } finally {
    fs.closeSync(draft);
  }
  fs.renameSync(`${file}.new`, file);
}

module.exports = { readKept, writeKept };
