// node tools/circle.js: fails when more than 25 classes of the game (a class: a .cpp with its .h) include each other in
// one circle, and prints one round of it. The living world may: places, spots, my character, targets.
const fs = require('fs');
const most = 25;

const classes = new Map(); // by path without extension: whom it includes
for (const file of fs.readdirSync('game', { recursive: true })) {
  if (!/\.(h|cpp)$/.test(file) || file.includes('.#')) continue; // an editor's lock is no class
  const name = 'game/' + file.replace(/\.\w+$/, '');
  if (!classes.has(name)) classes.set(name, new Set());
  for (const [, other] of fs.readFileSync('game/' + file, 'utf8').matchAll(/^#include "(game\/.+)\.h"/gm))
    if (other !== name) classes.get(name).add(other);
}

// For each class that leads to `start`: who is next on a shortest way there.
function wayBack(start) {
  const next = new Map([[start, null]]);
  for (const name of next.keys())
    for (const other of includers.get(name) || []) if (!next.has(other)) next.set(other, name);
  return next;
}
function reached(start) {
  const found = new Set([start]);
  for (const name of found) for (const other of classes.get(name) || []) found.add(other);
  return found;
}

const includers = new Map();
for (const [name, others] of classes)
  for (const other of others) includers.set(other, [...(includers.get(other) || []), name]);

let largest = [];
let back;
const seen = new Set();
for (const name of classes.keys()) {
  if (seen.has(name)) continue;
  const next = wayBack(name);
  const circle = [...reached(name)].filter((other) => next.has(other));
  for (const other of circle) seen.add(other);
  if (circle.length <= largest.length) continue;
  largest = circle;
  back = next;
}
if (largest.length <= most) process.exit(0);

console.log(`${largest.length} classes of the game include each other in one circle; ${most} may. One round:`);
const steps = (name) => (name ? 1 + steps(back.get(name)) : 0);
const far = largest.reduce((a, b) => (steps(b) > steps(a) ? b : a));
const forth = new Map([[largest[0], null]]);
for (const name of forth.keys())
  for (const other of classes.get(name) || []) if (!forth.has(other)) forth.set(other, name);
const round = [];
for (let name = far; name; name = forth.get(name)) round.unshift(name);
for (let name = back.get(far); name; name = back.get(name)) round.push(name);
console.log('  ' + round.join('\n  includes '));
process.exit(1);
