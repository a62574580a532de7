/*
 * Checks with short timers that askAhead keeps its answers in order, holds four requests open at
 * most, and passes a failure on only when its turn comes.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { askAhead } from './slices';

test('answers come in the order of their questions, a few of which are on their way at once', async () => {
  let onTheWay = 0;
  let most = 0;
  const ask = async (turn: number) => {
    onTheWay += 1;
    most = Math.max(most, onTheWay);
    // Even turns take longer, so turn 1 is done before turn 0; answers handed out as they arrive
    // would not start with 0.
    await wait(turn % 2 ? 1 : 8);
    onTheWay -= 1;
    return turn;
  };
  const answers: number[] = [];
  for await (const answer of askAhead(turn => (turn < 7 ? ask(turn) : null))) answers.push(answer);
  expect(answers).toEqual([0, 1, 2, 3, 4, 5, 6]);
  expect(most).toBe(4);
});

test('a failure is met in its own turn', async () => {
  const answers: number[] = [];
  const read = async () => {
    const ask = async (turn: number) => {
      if (turn === 2) throw new Error('Terputus');
      return turn;
    };
    for await (const answer of askAhead(ask)) answers.push(answer);
  };
  await expect(read()).rejects.toThrow('Terputus');
  // Turn 2 is asked for, along with 0, 1 and 3, before the first answer is handed out, yet 0 and 1
  // still arrive.
  expect(answers).toEqual([0, 1]);
});
