// Who may do what. Of the rules, .read and .write grant for everything below them; players write nothing that no
// .validate judges. Their expressions see auth, now, $names, root as it is, and newData as it would be.
'use strict';
const { arg, claimsOf, isOwner } = require('../peer');
const { contentOf, readFile } = require('./store');
const { Refused, at, changed, isTree, split } = require('./values');

const hasRules = Boolean(arg('rules'));
const rules = readFile(arg('rules'));
const mostAtOnce = 1000; // written by a player, and in a list of theirs: a changed client would never end

function readAuth(req, params, database) {
  if (isOwner(req)) return { admin: true };
  if (req.headers.authorization) throw new Refused(401, 'Only the owner may do that');
  const token = params.get('auth');
  if (!token) return null;
  const claims = claimsOf(token);
  if (!claims) throw new Refused(401, 'Could not parse auth token.');
  const until = claims.exp * 1000;
  if (until <= Date.now()) throw new Refused(401, 'Auth token is expired');
  return { uid: claims.sub, token: claims, until, plays: plays(claims.sub, database) };
}
const isAdmin = (auth) => Boolean(auth && auth.admin);

// The game server has let them in: anybody can make up guests.
function plays(uid, database) {
  const players = database.replace(/-[^-]*$/, '-data');
  return at(contentOf(players), ['account', uid, 'create']) !== null;
}

function childRule(node, key, names) {
  if (!isTree(node)) return null;
  if (key in node) return node[key];
  const wild = Object.keys(node).find((name) => name[0] === '$');
  if (!wild) return null;
  names[wild] = key;
  return node[wild];
}
function ruleAt(database, path) {
  let node = rules[database] ? rules[database].rules : null;
  const names = {};
  const above = [node]; // and the last one itself
  for (const key of path) {
    node = childRule(node, key, names);
    above.push(node);
  }
  return { node, names, above };
}

const seen = (value) => ({
  val: () => value,
  exists: () => value !== null,
  isString: () => typeof value === 'string',
  isNumber: () => typeof value === 'number',
  child: (path) => seen(at(value, split(path))),
});
const judges = new Map(); // by their text
function holds(rule, database, names, auth, newData) {
  if (typeof rule !== 'string') return rule === true;
  const known = { ...names, auth, now: Date.now(), root: seen(contentOf(database)), newData: seen(newData) };
  const text = `${Object.keys(known)}: ${rule}`;
  try {
    if (!judges.has(text)) judges.set(text, new Function(...Object.keys(known), `return (${rule})`));
    return judges.get(text)(...Object.values(known)) === true;
  } catch {
    return false;
  }
}

// `kind`: .read or .write. A database that has no rules is nobody's.
function isAllowed(database, path, kind, auth) {
  if (!hasRules || isAdmin(auth)) return true;
  const { names, above } = ruleAt(database, path);
  return above.some((node) => isTree(node) && holds(node[kind], database, names, auth, null));
}

function isValid(database, path, value, auth) {
  if (!rules[database] || isAdmin(auth) || value === null) return true;
  const { node, names } = ruleAt(database, path);
  if (isTree(node) && '.validate' in node)
    return !isTree(value) && holds(node['.validate'], database, names, auth, value);
  return isTree(value) && Object.entries(value).every(([key, child]) => isValid(database, [...path, key], child, auth));
}

function isTooMuch(database, path, change, auth) {
  if (!rules[database] || isAdmin(auth)) return false;
  const isLong = (list) => isTree(list) && Object.keys(list).length > mostAtOnce;
  if (change.length > mostAtOnce || change.some(([, value]) => isLong(value))) return true;
  const now = changed(contentOf(database), path, change);
  const lists = new Set(); // each is counted once
  for (const [below, value] of change) {
    if (value !== null) lists.add(at(now, [...path, ...below].slice(0, -1)));
  }
  return [...lists].some(isLong);
}

function checkIndex(database, path, by) {
  if (by === '$key' || by === '$priority' || !rules[database]) return;
  const index = by === '$value' ? '.value' : by;
  if ([ruleAt(database, path).node?.['.indexOn']].flat().includes(index)) return;
  const place = `/${path.join('/')}`;
  throw new Refused(400, `Index not defined, add ".indexOn": "${index}", for path "${place}", to the rules`);
}

module.exports = { checkIndex, isAllowed, isTooMuch, isValid, plays, readAuth };
