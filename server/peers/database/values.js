// Trees of values. What has no content doesn't exist, and arrays are objects with integer keys. No tree is ever changed
// in place, so whoever listens can compare what was with what is.
'use strict';

class Refused extends Error {
  constructor(status, text) {
    super(text);
    this.status = status;
  }
}

const bare = (value) => Object.assign(Object.create(null), value); // in it a player may be called "constructor"
const isTree = (value) => value !== null && typeof value === 'object';
const isName = (key) => key !== '' && Buffer.byteLength(key) <= 768 && !/[.$#[\]/\x00-\x1f\x7f]/.test(key);

const unreadable = "Invalid data; couldn't parse JSON object.";
const deepest = 32; // names of a path, and trees in each other: one of a hundred thousand would take all memory

function clean(value, depth = 0) {
  if (!isTree(value)) return value === undefined ? null : value;
  if (depth === deepest) throw new Refused(400, `${unreadable} It is too deep.`);
  if (value['.sv'] === 'timestamp') return Date.now();
  if ('.value' in value) return clean(value['.value'], depth + 1);
  const tree = bare();
  for (const [key, child] of Object.entries(value)) {
    if (key === '.priority') continue;
    if (!isName(key)) throw new Refused(400, `${unreadable} Are you sending a JSON object with valid key names?`);
    const content = clean(child, depth + 1);
    if (content !== null) tree[key] = content;
  }
  return Object.keys(tree).length ? tree : null;
}

// As it leaves: children with dense integer keys become an array.
function shown(value) {
  if (!isTree(value)) return value;
  const keys = Object.keys(value);
  if (keys.every((key) => /^(0|[1-9]\d{0,8})$/.test(key))) {
    const length = keys.reduce((most, key) => Math.max(most, +key + 1), 0);
    if (keys.length * 2 > length) return Array.from({ length }, (_, i) => (i in value ? shown(value[i]) : null));
  }
  return Object.fromEntries(keys.map((key) => [key, shown(value[key])]));
}

const at = (tree, path) => path.reduce((node, key) => (isTree(node) && key in node ? node[key] : null), tree);

// `copies`: the nodes that this change has made already, and may go on with.
function put(tree, path, value, copies = new WeakSet()) {
  if (!path.length) return value;
  const [key, ...rest] = path;
  const copy = copies.has(tree) ? tree : bare(isTree(tree) ? tree : {});
  copies.add(copy);
  const child = put(key in copy ? copy[key] : null, rest, value, copies);
  if (child === null) delete copy[key];
  else copy[key] = child;
  return child !== null || Object.keys(copy).length ? copy : null;
}

// `change`: a list of [path below, value].
function changed(tree, path, change) {
  const copies = new WeakSet();
  const write = (part, [below, value]) => put(part, below, value, copies);
  return put(tree, path, change.reduce(write, at(tree, path)));
}

const split = (path) => path.split('/').filter(Boolean);

// A path as somebody asks for it.
function named(path, decode = String) {
  const names = split(path).map((name) => decode(name));
  if (names.length > deepest || !names.every(isName)) throw new Refused(400, 'Invalid path: Invalid token in path');
  return names;
}

module.exports = { Refused, unreadable, bare, isTree, clean, shown, at, put, changed, split, named };
