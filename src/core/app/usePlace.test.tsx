// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { MemoryRouter, useNavigate } from 'react-router';
import { expect, it, vi } from 'vitest';
import { usePlace } from './usePlace';

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

let screen: ReturnType<typeof usePlace<string>>;
let go: ReturnType<typeof useNavigate>;
function Screen() {
  screen = usePlace<string>('tab', 'daftar');
  go = useNavigate();
  return null;
}

it('leads back to the tab before, and makes no circle of opening and closing', async () => {
  const root = createRoot(document.createElement('div'));
  const step = (work: () => void) => act(async () => work());
  // The page starts as the second entry, so that a step back too many would end at `/`.
  await step(() =>
    root.render(
      <MemoryRouter initialEntries={['/', '/nilai']} initialIndex={1}>
        <Screen />
      </MemoryRouter>,
    ),
  );
  const seen: string[] = [];
  for (const work of [
    () => screen[1]('isi'),
    () => screen[1]('kelola'),
    () => screen[1]('isi'),
    () => {
      // Both taps run before a redraw. If the second also made an entry, the next `go(-1)` would
      // still show "cetak".
      screen[1]('cetak');
      screen[1]('cetak');
    },
    () => go(-1),
    () => screen[1]('daftar'),
  ]) {
    await step(work);
    seen.push(screen[0]);
  }
  // The second "isi" is a step back, since "kelola" was opened from there. That is why "daftar" at
  // the end is again just one step behind.
  expect(seen).toEqual(['isi', 'kelola', 'isi', 'cetak', 'isi', 'daftar']);
  await step(() => root.unmount());
});
