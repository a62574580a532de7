/*
 * Checks the stack of open layers: who answers a close, how the back button reaches it, and what
 * waits for it to empty. The stack is shared by the whole module, so each test takes away every
 * layer it opened.
 */
import { expect, test, vi } from 'vitest';
import { closeTopLayer, onceClear, openLayer } from './layers';

test('the newest open layer answers, in whatever order layers go away', () => {
  expect(closeTopLayer()).toBe(false);
  const [list, panel, question] = [vi.fn(), vi.fn(), vi.fn()];
  const closeList = openLayer(list);
  const closePanel = openLayer(panel);
  const closeQuestion = openLayer(question);

  closePanel();
  expect(closeTopLayer()).toBe(true);
  expect(question).toHaveBeenCalledOnce();
  closeQuestion();
  closeTopLayer();
  expect(list).toHaveBeenCalledOnce();
  expect(panel).not.toHaveBeenCalled();
  closeList();
  expect(closeTopLayer()).toBe(false);
});

test("a phone browser's back button closes what is open, again when it stays open", () => {
  // A set keeps the order of insertion, so its last watcher is the newest.
  const watchers = new Set<{ onclose: () => void }>();
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  vi.stubGlobal(
    'CloseWatcher',
    class {
      onclose = () => undefined;
      constructor() {
        watchers.add(this);
      }
      destroy() {
        watchers.delete(this);
      }
    },
  );
  const press = () => {
    const top = [...watchers].at(-1)!;
    // A watcher is spent by its first close; the second press finds one only because `onclose` has
    // made another.
    watchers.delete(top);
    top.onclose();
  };
  const close = vi.fn();
  const takeAway = openLayer(close);
  press();
  press();
  expect(close).toHaveBeenCalledTimes(2);
  takeAway();
  // Taking the layer away must destroy the replacement, not the first watcher.
  expect(watchers.size).toBe(0);
  vi.unstubAllGlobals();
});

test('what opens unasked waits until nothing else lies open, or is called off', () => {
  vi.useFakeTimers();
  const closeTour = openLayer(vi.fn());
  const [news, calledOff] = [vi.fn(), vi.fn()];
  onceClear(news);
  // The first look has already set a timer, which this call clears.
  onceClear(calledOff)();
  vi.advanceTimersByTime(1000);
  expect(news).not.toHaveBeenCalled();
  closeTour();
  vi.advanceTimersByTime(1000);
  expect(news).toHaveBeenCalledOnce();
  expect(calledOff).not.toHaveBeenCalled();
  vi.useRealTimers();
});
