/*
 * Shows a search dialog whose hits come from two places: `near` answers during the render, `find`
 * is asked through a timer and answers later. Finder holds the dialog and its closing, FinderBody
 * the text, the last answer and a waiting Enter. Typing sets the text and starts the timer, which
 * runs `ask`; the answer is stored with the text it was asked for. Comparing that text with the
 * field tells whether a search is still under way.
 */
import { Autocomplete } from '@base-ui/react/autocomplete';
import { Dialog } from '@base-ui/react/dialog';
import { CornerDownLeft, Search, X } from 'lucide-react';
import type { KeyboardEvent, ReactNode, RefObject } from 'react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { cx } from './cx';
import { IconButton } from './IconButton';
import type { Icon } from './icon';
import { useClosableLayer } from './layers';
import { RetryLine } from './RetryLine';
import { searchTimer } from './searchTimer';

export interface FinderHit {
  /**
   * Besides being the React key, it tells whether the highlighted hit is one of `near`. A hit of
   * `find` with the same key as one of `near` counts as local there.
   */
  key: string;
  title: string;
  /** What tells two of one name apart: class, number. */
  note?: ReactNode;
  badge?: ReactNode;
  icon?: Icon;
  /** Colour of the icon. */
  iconClass?: string;
  onChoose: () => void;
}

export interface FinderSection {
  /**
   * Also the React key of the group, so sections of `near` and `find` that show together need
   * different labels.
   */
  label: string;
  hits: readonly FinderHit[];
}

interface FinderProps {
  open: boolean;
  onClose: () => void;
  placeholder: string;
  /** What is known on the device; answers while one types. */
  near?: (text: string) => readonly FinderSection[];
  /** What the backend has to be asked for, once typing pauses. */
  find?: (text: string, signal: AbortSignal) => Promise<readonly FinderSection[]>;
  /** Said when `find` fails: "Data siswa belum bisa dicari." */
  failure?: string;
  /** Stands there until something is typed. */
  intro?: ReactNode;
  /** Said when nothing fits the text. */
  nothing?: (text: string) => string;
  /** The letter that was typed outside and opened the search. */
  start?: string;
  /** Milliseconds of pause before `find`. */
  delay?: number;
}

/** Finds a person or a page after a few letters; Enter takes the first hit. */
export function Finder({ open, onClose, ...search }: FinderProps) {
  useClosableLayer(open, onClose);
  const field = useRef<HTMLInputElement>(null);
  return (
    <Dialog.Root
      open={open}
      onOpenChange={(next, details) => {
        // Escape is not handled by the dialog: its own closing is cancelled and the key passed on
        // to listeners further out. `onClose` has also been given to `useClosableLayer`. Other
        // ways of closing call it here.
        if (details.reason === 'escape-key') {
          details.cancel();
          details.allowPropagation();
        } else if (!next) onClose();
      }}
    >
      <Dialog.Portal>
        <Dialog.Backdrop className="fixed inset-0 z-panel animate-fade bg-ink/45" />
        <Dialog.Viewport className="fixed inset-0 z-panel flex items-start justify-center px-3 pt-[calc(var(--safe-top)+0.75rem)] sm:pt-[12dvh]">
          <Dialog.Popup
            aria-label="Pencarian"
            // On touch screens too: whoever opens this wants to type.
            initialFocus={field}
            className="flex max-h-[70dvh] w-full max-w-xl animate-rise flex-col overflow-hidden rounded-panel bg-card shadow-panel outline-none"
          >
            <FinderBody {...search} field={field} onClose={onClose} />
          </Dialog.Popup>
        </Dialog.Viewport>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

interface Answer {
  /** The text that the sections answer. */
  text: string;
  sections: readonly FinderSection[];
  /**
   * Set when `find` threw. The sections are empty then, and this keeps "nothing found" from being
   * said in place of `failure`.
   */
  failed?: boolean;
}

interface FinderBodyProps extends Omit<FinderProps, 'open'> {
  field: RefObject<HTMLInputElement | null>;
}

const countOf = (sections: readonly FinderSection[]) =>
  sections.reduce((sum, { hits }) => sum + hits.length, 0);

function FinderBody({
  onClose,
  placeholder,
  near,
  find,
  failure = 'Pencarian belum berhasil.',
  intro = 'Ketik apa saja untuk mulai mencari.',
  nothing = text => `Tidak ditemukan hasil untuk "${text}"`,
  start = '',
  delay = 250,
  field,
}: FinderBodyProps) {
  const [text, setText] = useState(start);
  const [answer, setAnswer] = useState<Answer>({ text: '', sections: [] });
  // A ref, because it is only read when a key is pressed and a change need not draw anything.
  const highlighted = useRef<FinderHit | undefined>(undefined);
  /** Enter was pressed before the answer came, as hand scanners do. */
  const isEnterWaiting = useRef(false);
  const timer = useRef<ReturnType<typeof searchTimer>>(null);

  // The search is closed first, so what the hit does comes after the request to close.
  const choose = (hit: FinderHit) => {
    onClose();
    hit.onChoose();
  };

  // An effect event sees the current `find` and `choose` without being a dependency. A parent that
  // passes a new `find` on each render therefore does not restart the timer.
  const ask = useEffectEvent(async (asked: string, signal: AbortSignal) => {
    if (!find || !asked.trim()) return;
    try {
      const sections = await find(asked, signal);
      // An aborted search leaves both the answer and the waiting Enter alone, as they may belong
      // to a newer text.
      if (signal.aborted) return;
      setAnswer({ text: asked, sections });
      // The first hit over all sections, or undefined if there is none. A scanned number that
      // yields one hit opens it at once; with two hits the list just stays open.
      const [only] = sections.flatMap(section => section.hits);
      // Of several hits a hurried Enter could take the wrong child.
      if (isEnterWaiting.current && only && countOf(sections) === 1) choose(only);
    } catch (error) {
      if (signal.aborted) return;
      console.error('Search failed', error);
      // Stored under the asked text like a good answer, which ends `isSearching`.
      setAnswer({ text: asked, sections: [], failed: true });
    }
    // Reached after an answer or a failure. An Enter that found no single hit must not act on a
    // later answer.
    isEnterWaiting.current = false;
  });

  useEffect(() => {
    timer.current = searchTimer(
      delay,
      (asked, signal) => ask(asked, signal),
      () => undefined,
    );
    // `start` is already in the field through `useState`, which triggers no change event, so its
    // search has to be started here.
    if (start) timer.current.later(start);
    // `stop` is handed over without its object, so it must not depend on `this`.
    return timer.current.stop;
  }, [delay, start]);

  const hasText = text.trim() !== '';
  // Derived, not stored: with an answer for "an" and "ani" in the field, this is true until the
  // answer for "ani" is set. Spaces count too, so both sides must keep the text untrimmed.
  const isSearching = Boolean(find) && hasText && answer.text !== text;
  const local = (hasText && near?.(text)) || [];
  // While a new search runs these are still the hits of the previous text, so the list does not go
  // blank between letters.
  const found = hasText ? answer.sections : [];
  // Local sections come first, and so does the highlight. Empty ones are dropped, which spares a
  // heading without rows and lets a length of 0 mean that nothing was found.
  const sections = [...local, ...found]
    .filter(({ hits }) => hits.length > 0)
    .map(({ label, hits }) => ({ label, items: hits }));

  const waitForAnswer = (event: KeyboardEvent & { preventBaseUIHandler?: () => void }) => {
    if (event.key !== 'Enter' || !isSearching) return;
    // A local hit already fits the current text, so Enter may take it at once. Keys are compared
    // because `near` may build new objects on each render.
    if (local.some(({ hits }) => hits.some(({ key }) => key === highlighted.current?.key))) return;
    // The highlighted hit may still answer the previous text: after "12" and a quick "3", Enter
    // would open a hit for "12". Both the browser's and Base UI's handling are stopped, and `ask`
    // decides when the answer comes.
    event.preventDefault();
    event.preventBaseUIHandler?.();
    isEnterWaiting.current = true;
  };

  // `filter` is null because `near` and `find` have already chosen what fits; a second filter on
  // the title would hide hits found by a number, for instance.
  return (
    <Autocomplete.Root
      open
      inline
      items={sections}
      filter={null}
      autoHighlight="always"
      keepHighlight
      value={text}
      itemToStringValue={(hit: FinderHit) => hit.title}
      onItemHighlighted={hit => {
        highlighted.current = hit;
      }}
      onValueChange={(next, details) => {
        // Pressing a hit would otherwise write its title into the field and start a search for it.
        if (details.reason === 'item-press') return;
        // Further typing takes back an Enter that was meant for the shorter text.
        isEnterWaiting.current = false;
        setText(next);
        timer.current?.later(next);
      }}
    >
      <div className="flex shrink-0 items-center gap-3 py-2 pr-2 pl-4">
        <Search className="size-5 shrink-0 text-muted" />
        <Autocomplete.Input
          ref={field}
          enterKeyHint="go"
          placeholder={placeholder}
          aria-label={placeholder}
          onKeyDown={waitForAnswer}
          className="h-11 min-w-0 flex-1 text-ellipsis bg-transparent text-base outline-none placeholder:text-faint"
        />
        <IconButton icon={X} label="Tutup" onClick={onClose} />
      </div>
      <div className="relative h-px shrink-0 overflow-hidden bg-line">
        {isSearching && <span className="absolute inset-y-0 w-1/3 animate-seek bg-accent" />}
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        {!hasText && (
          <div className="flex flex-col items-center gap-1 px-6 py-12 text-center text-muted text-sm">
            <Search className="mb-3 size-10 text-edge" strokeWidth={1.5} />
            {intro}
          </div>
        )}
        {hasText && !isSearching && !answer.failed && sections.length === 0 && (
          <p className="px-6 py-12 text-center text-muted text-sm">{nothing(text)}</p>
        )}
        <Autocomplete.List className={cx('empty:hidden', isSearching && local.length === 0 && 'opacity-60')}>
          {(section: (typeof sections)[number]) => (
            <Autocomplete.Group key={section.label} items={section.items} className="p-2">
              <Autocomplete.GroupLabel className="px-3 pt-1 pb-1.5 font-medium text-faint text-xs">
                {section.label}
              </Autocomplete.GroupLabel>
              <Autocomplete.Collection>
                {(hit: FinderHit) => <HitRow key={hit.key} hit={hit} onChoose={() => choose(hit)} />}
              </Autocomplete.Collection>
            </Autocomplete.Group>
          )}
        </Autocomplete.List>
        {hasText && answer.failed && (
          <RetryLine text={failure} busy={isSearching} onRetry={() => void timer.current?.now(text)} />
        )}
      </div>
    </Autocomplete.Root>
  );
}

/**
 * The whole hit is the item's value, which is how `onItemHighlighted` can hand it back. Choosing
 * runs through `onClick`, for a tap as well as for Enter on the highlighted row.
 */
function HitRow({ hit, onChoose }: { hit: FinderHit; onChoose: () => void }) {
  return (
    <Autocomplete.Item
      value={hit}
      onClick={onChoose}
      className="group flex min-h-12 cursor-default select-none items-center gap-3 rounded-control px-3 py-1.5 outline-none data-highlighted:bg-accent-soft"
    >
      {hit.icon && (
        <span
          className={cx(
            'grid size-9 shrink-0 place-items-center rounded-control bg-sunken group-data-highlighted:bg-card',
            hit.iconClass ?? 'text-accent',
          )}
        >
          <hit.icon className="size-5" />
        </span>
      )}
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2">
          <span className="truncate font-medium text-sm">{hit.title}</span>
          {hit.badge}
        </span>
        {hit.note && <span className="block truncate text-muted text-xs tabular-nums">{hit.note}</span>}
      </span>
      <CornerDownLeft className="size-4 shrink-0 text-muted opacity-0 group-data-highlighted:opacity-100" />
    </Autocomplete.Item>
  );
}
