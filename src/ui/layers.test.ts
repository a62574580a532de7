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
