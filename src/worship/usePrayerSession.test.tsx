// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { addRecentActivity } from './deviceLists';
import { usePrayerSession } from './usePrayerSession';

// React expects this flag wherever act is used, and warns without it.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

/**
 * No zone is given, so the time is local.
 */
const at = (time: string) => new Date(`2027-01-04T${time}:00`);
const touch = () => document.dispatchEvent(new Event('pointerdown'));
const scan = () => addRecentActivity({ nis: '1', nama: 'Adi', kelas: 'X-1' }, 'Hadir', 'Dhuha');

let shown = '';
function Book() {
  shown = usePrayerSession();
  return null;
}

// In the first row 80 minutes pass after opening but 50 after the scan, less than the idle hour,
// so Dhuha stays. In the third, hours pass after the last touch, and the session follows the
// clock.
it.each<[string, opened: string, uses: [string, () => unknown][], until: string, session: string]>([
  ['a scan goes on for the prayer it was begun for', '10:20', [['10:50', scan]], '11:40', 'Dhuha'],
  ['so does a roll that somebody is filling in', '10:20', [['11:05', touch]], '11:40', 'Dhuha'],
  ['a book that was left open since the morning', '07:00', [['07:20', touch]], '12:10', 'Dhuhur'],
  ['overnight', '14:30', [], '31:00', 'Dhuha'],
])('%s', (_, opened, uses, until, session) => {
  localStorage.clear();
  vi.useFakeTimers({ now: at(opened) });
  const root = createRoot(document.createElement('div'));
  act(() => root.render(<Book />));
  const [hours, minutes] = until.split(':').map(Number);
  // setHours carries surplus hours over: '31:00' is 07:00 on the next day, which at() could not
  // parse.
  const end = at('00:00').setHours(hours!, minutes);
  // The timers run inside act, so that renders and effects they cause are done before the next
  // step.
  const goTo = (moment: number) => act(() => vi.advanceTimersByTime(moment - Date.now()));
  for (const [time, use] of uses) {
    goTo(at(time).getTime());
    act(() => void use());
  }
  goTo(end);
  expect(shown).toBe(session);
  act(() => root.unmount());
  vi.useRealTimers();
});
