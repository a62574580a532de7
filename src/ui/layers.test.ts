import { expect, test, vi } from 'vitest';
import { closeTopLayer, openLayer } from './layers';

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
    watchers.delete(top);
    top.onclose();
  };
  const close = vi.fn();
  const takeAway = openLayer(close);
  press();
  press();
  expect(close).toHaveBeenCalledTimes(2);
  takeAway();
  expect(watchers.size).toBe(0);
  vi.unstubAllGlobals();
});
