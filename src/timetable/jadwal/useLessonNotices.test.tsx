// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { useLessonNotices } from './useLessonNotices';

// Tells React that act is in use here; otherwise it warns about it.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

function Screen(props: Parameters<typeof useLessonNotices>[0]) {
  useLessonNotices(props);
  return null;
}

it('asks for notices when the page opens and when the lessons change, not with the clock', () => {
  const requestPermission = vi.fn();
  vi.stubGlobal('Notification', { permission: 'default', requestPermission });
  const root = createRoot(document.createElement('div'));
  // The arrays are made once, so redrawing with another minute leaves their identity unchanged.
  const day = { slots: [], reminders: [], done: [] };
  const draw = (part: object, minute: number) =>
    act(() => root.render(<Screen {...day} {...part} now={new Date(2027, 0, 4, 7, minute)} />));
  for (const minute of [0, 1, 2]) draw({}, minute);
  expect(requestPermission).toHaveBeenCalledTimes(1);
  // Equally empty, but a new array: the effect compares by identity and therefore asks a second
  // time.
  draw({ slots: [] }, 2);
  expect(requestPermission).toHaveBeenCalledTimes(2);
});
