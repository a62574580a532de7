// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, expect, it, vi } from 'vitest';
import { type SessionUser, writeSession } from '../session/sessionRecord';
import { usePeriod, usePeriodHold } from './usePeriod';

// React expects this flag wherever `act` is used, and warns without it.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

const JUNE = { tahun_ajaran: '2025/2026', semester: 'Genap' } as const;
const JULY = { tahun_ajaran: '2026/2027', semester: 'Ganjil' } as const;
const EARLIER = { tahun_ajaran: '2024/2025', semester: 'Semua' } as const;

/**
 * Mounts one small component in a root shared by both tests and reads the period it works in after
 * each change of session, choice or unsaved work. Each test sets the school's period before it
 * draws, since the session outlives a test.
 */
const root = createRoot(document.createElement('div'));
let isUnsaved = false;
let screen: ReturnType<typeof usePeriod<'Semua'>>;
function Screen() {
  screen = usePeriod<'Semua'>();
  usePeriodHold(isUnsaved);
  return null;
}
const draw = () => act(() => root.render(<Screen />));
/**
 * Inside `act`, the screen has drawn again before the next expectation reads it.
 */
const schoolSets = (period: object) => act(() => writeSession({ username: 'ani', ...period } as SessionUser));
const choose = (period: (typeof screen)[0]) => act(() => screen[1](period));

// Unmounting drops the chosen period and releases a hold that a failed test left behind.
afterEach(() => {
  isUnsaved = false;
  act(() => root.render(null));
});

it('follows the school until somebody chooses another period, and again from the running one on', async () => {
  schoolSets(JUNE);
  draw();
  expect(screen[0]).toEqual(JUNE);
  schoolSets(JULY);
  expect(screen[0]).toEqual(JULY);
  choose(EARLIER);
  schoolSets(JUNE);
  expect(screen[0]).toEqual(EARLIER);
  // June is the running period again by now, so choosing it ends the choice and July is followed.
  choose(JUNE);
  schoolSets(JULY);
  expect(screen[0]).toEqual(JULY);
});

it('stays with the period of unsaved work until that is saved', () => {
  schoolSets(JUNE);
  draw();
  isUnsaved = true;
  // `isUnsaved` is a plain variable: the hook sees its new value only when the screen is drawn
  // again.
  draw();
  schoolSets(JULY);
  expect(screen[0]).toEqual(JUNE);
  isUnsaved = false;
  draw();
  expect(screen[0]).toEqual(JULY);
});
