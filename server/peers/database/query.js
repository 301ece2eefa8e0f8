// Queries: which children somebody wants, and in which order.
'use strict';
const { Refused, at, bare, isTree, split } = require('./values');

// None, false, true, numbers, texts, objects; equal ones by key. Of keys, integers come before texts.
const compare = (a, b) => (a < b ? -1 : a > b ? 1 : 0);
const toInteger = (key) => (/^-?0*\d{1,10}$/.test(key) && +key === (+key | 0) ? +key : null);
function byKey(a, b) {
  const x = toInteger(a);
  const y = toInteger(b);
  if (x === null && y === null) return compare(a, b);
  if (x === null) return 1;
  if (y === null) return -1;
  return x - y || a.length - b.length;
}
function rank(value) {
  if (value === null) return 0;
  if (typeof value === 'boolean') return value ? 2 : 1;
  return { number: 3, string: 4 }[typeof value] ?? 5;
}
const isOrdered = (value) => typeof value === 'number' || typeof value === 'string';
const byValue = (a, b) => rank(a) - rank(b) || (isOrdered(a) ? compare(a, b) : 0);

const bounds = {
  startAt: (order) => order >= 0,
  startAfter: (order) => order > 0,
  endAt: (order) => order <= 0,
  endBefore: (order) => order < 0,
  equalTo: (order) => order === 0,
};
const limits = ['limitToFirst', 'limitToLast'];

function parse(name, text) {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refused(400, `${name} must be a valid JSON encoded value`);
  }
}

// "value" or "value","key"; of a limit a number alone.
function readBound(name, text) {
  const given = parse(name, `[${text}]`);
  const [value, key] = given;
  if (isTree(value)) throw new Refused(400, 'Constraint index field must be a JSON primitive');
  if (limits.includes(name)) {
    if (given.length !== 1 || !Number.isSafeInteger(value) || value <= 0)
      throw new Refused(400, `${name} must be a positive integer`);
  } else if (given.length !== 1 && (given.length !== 2 || typeof key !== 'string')) {
    throw new Refused(400, `${name} must be a value, or a value and a key`);
  }
  return { value, key };
}

// null: all there is.
function readQuery(params) {
  const by = params.has('orderBy') ? parse('orderBy', params.get('orderBy')) : undefined;
  const query = { by };
  for (const name of [...Object.keys(bounds), ...limits]) {
    if (!params.has(name)) continue;
    if (by === undefined) throw new Refused(400, 'orderBy must be defined when other query parameters are defined');
    query[name] = readBound(name, params.get(name));
    if (by === '$key' && name in bounds && typeof query[name].value !== 'string')
      throw new Refused(400, 'Key queries need text values');
  }
  if (by === undefined) return null;
  if (typeof by !== 'string' || !by) throw new Refused(400, 'orderBy must be a valid JSON encoded path');
  if (limits.every((name) => name in query))
    throw new Refused(400, 'Only one of limitToFirst and limitToLast may be specified');
  return query;
}

function fieldOf(value, key, by) {
  if (by === '$key') return key;
  if (by === '$value') return value;
  if (by === '$priority') return null;
  return at(value, split(by));
}

function select(tree, query) {
  if (!query) return tree;
  if (!isTree(tree)) return null;
  const compareFields = query.by === '$key' ? byKey : byValue;
  const field = (key) => fieldOf(tree[key], key, query.by);
  let keys = Object.keys(tree).sort((a, b) => compareFields(field(a), field(b)) || byKey(a, b));
  for (const [name, holds] of Object.entries(bounds)) {
    if (!(name in query)) continue;
    const { value, key: from } = query[name];
    const order = (key) => compareFields(field(key), value) || (from === undefined ? 0 : byKey(key, from));
    keys = keys.filter((key) => holds(order(key)));
  }
  if (query.limitToFirst) keys = keys.slice(0, query.limitToFirst.value);
  if (query.limitToLast) keys = keys.slice(-query.limitToLast.value);
  return keys.length ? bare(Object.fromEntries(keys.map((key) => [key, tree[key]]))) : null;
}

module.exports = { readQuery, select };
