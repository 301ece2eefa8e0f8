// Players take turns: who asks for much waits for their own, and the others hardly notice.
'use strict';
const { AsyncResource } = require('async_hooks');

const waiting = new Map(); // what each player wants
const breath = 50; // rounds of the loop after each turn: it hears one new line in each
const mostUnheard = 100;
let isBusy = false;

function takeTurn(player, req, res, work) {
  if (!isBusy) setImmediate(next, 0);
  isBusy = true;
  if (!waiting.has(player)) waiting.set(player, new Set());
  const turn = AsyncResource.bind(() => setImmediate(work)); // if it fails, it ends this answer and no other
  waiting.get(player).add(turn);
  // Who has hung up reads no answer. What they wrote still counts, unless it is much: it would fill the memory.
  res.on('close', () => {
    const turns = waiting.get(player);
    if (req.method === 'GET' || turns?.size > mostUnheard) turns?.delete(turn);
  });
}

function next(rounds) {
  if (rounds) {
    setImmediate(next, rounds - 1);
    return;
  }
  isBusy = waiting.size > 0;
  if (!isBusy) return;
  setImmediate(next, breath);
  const [player, turns] = waiting.entries().next().value;
  waiting.delete(player);
  const [turn] = turns;
  turns.delete(turn);
  if (turns.size) waiting.set(player, turns); // behind the others
  turn?.();
}

module.exports = { takeTurn };
