import { useCallback, useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';

type Place = string | null;
type PlaceState = Record<string, Place> | null;

/**
 * What fills a page, such as a tab or a profile, as an entry of the history: "back" leads to the one before it, not out
 * of the module. Used like a state. `replace` opens a place in the stead of the one that is shown, on the way in.
 */
export function usePlace<T extends Place>(
  name: string,
  first: T,
): [place: T, open: (next: T, options?: { replace?: boolean }) => void] {
  const location = useLocation();
  const navigate = useNavigate();
  const place = ((location.state as PlaceState)?.[name] ?? first) as T;
  const now = useRef({ location, navigate, place });
  useEffect(() => {
    now.current = { location, navigate, place };
  }, [location, navigate, place]);

  const open = useCallback(
    (next: T, { replace = false } = {}) => {
      const { location, navigate, place } = now.current;
      if (next === place) return;
      // A second tap comes before the page is drawn anew.
      now.current.place = next;
      const state = location.state as PlaceState;
      const before = `${name}:before`;
      // Closing what was opened is a step back: the history holds no circles.
      if (!replace && state && before in state && (state[before] ?? first) === next) return void navigate(-1);
      const { pathname, search, hash } = location;
      const opened = { ...state, [name]: next, ...(!replace && { [before]: place }) };
      navigate({ pathname, search, hash }, { replace, state: opened });
    },
    [name, first],
  );
  return [place, open];
}
