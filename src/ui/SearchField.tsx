import { Search as SearchIcon, X } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { IconButton } from './IconButton';
import { Spinner } from './Spinner';
import type { Search } from './searchTimer';
import { searchTimer } from './searchTimer';
import { TextField } from './TextField';

interface SearchFieldProps {
  /** The text that the shown results belong to. */
  value: string;
  /**
   * Called when typing pauses, and at once on Enter or when the field is cleared. If it returns a promise, the field
   * shows that it works; the signal is aborted as soon as something newer is typed, so that only the newest answer counts.
   */
  onChange: Search;
  placeholder?: string;
  /** Milliseconds of pause. */
  delay?: number;
  autoFocus?: boolean;
  className?: string;
}

/** The search field of lists: `<SearchField value={search} onChange={setSearch} placeholder="Cari siswa…" />`. */
export function SearchField({
  value,
  onChange,
  placeholder = 'Cari…',
  delay = 250,
  autoFocus,
  className,
}: SearchFieldProps) {
  const [text, setText] = useState(value);
  const [busy, setBusy] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  const timer = useRef<ReturnType<typeof searchTimer>>(null);
  const search = useEffectEvent(onChange);

  useEffect(() => {
    timer.current = searchTimer(delay, (next, signal) => search(next, signal), setBusy);
    return timer.current.stop;
  }, [delay]);

  useEffect(() => {
    // A filter reset elsewhere shows here, but a late value never overwrites what is being typed.
    if (document.activeElement !== input.current) setText(value);
  }, [value]);

  const clear = () => {
    setText('');
    timer.current?.now('');
    input.current?.focus();
  };

  return (
    <TextField
      ref={input}
      // Not type="search": its own clear button can't be styled alike in all browsers.
      role="searchbox"
      enterKeyHint="search"
      autoComplete="off"
      aria-label={placeholder}
      placeholder={placeholder}
      icon={SearchIcon}
      autoFocus={autoFocus}
      className={className}
      value={text}
      onChange={next => {
        setText(next);
        timer.current?.later(next);
      }}
      onKeyDown={event => {
        if (event.key === 'Enter') {
          event.preventDefault();
          timer.current?.now(text);
        }
      }}
      end={
        busy ? (
          <Spinner className="mr-2 size-4.5" />
        ) : (
          text && <IconButton icon={X} size="sm" label="Kosongkan" onClick={clear} />
        )
      }
    />
  );
}
