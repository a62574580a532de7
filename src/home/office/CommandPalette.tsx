import { Autocomplete } from '@base-ui/react/autocomplete';
import { Dialog } from '@base-ui/react/dialog';
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { CornerDownLeft, GraduationCap, Search, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import type { MenuGroup, MenuItem } from '@/core/app/menu';
import { useSession } from '@/core/session/useSession';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { useClosableLayer } from '@/ui/layers';
import { officeMenu } from './officeMenu';
import { type StudentHit, studentHits, useSchoolName } from './queries';
import { RetryLine } from './RetryLine';

const PAUSE_MS = 400;
const MOST_HITS = 5;

type Hit = { kind: 'menu'; item: MenuItem } | { kind: 'student'; student: StudentHit };

/** The menu entries whose label holds the typed text, in menu order. */
function menuHits(menu: readonly MenuGroup[], text: string): MenuItem[] {
  const key = text.toLowerCase();
  return menu
    .flatMap(group => group.items)
    .filter(({ label }) => label.toLowerCase().includes(key))
    .slice(0, MOST_HITS);
}

function usePaused(text: string): string {
  const [paused, setPaused] = useState(text);
  useEffect(() => {
    const timer = setTimeout(() => setPaused(text), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);
  return paused;
}

const keyCap = 'rounded border border-line bg-sunken px-1.5 py-0.5 font-sans text-muted text-xs';
const hitClass =
  'group flex min-h-12 cursor-default select-none items-center gap-3 rounded-control px-3 py-1.5 outline-none data-highlighted:bg-accent-soft';

/** Jumps to a menu entry or to a student's record after a few letters. */
export function CommandPalette({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  useClosableLayer(isOpen, onClose);
  const navigate = useNavigate();
  const record = useSession();
  const idSekolah = record?.id_sekolah ?? '';
  const schoolName = useSchoolName(idSekolah);
  const field = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  const paused = usePaused(text);
  const hasText = text.trim() !== '';
  const students = useQuery({ ...studentHits(idSekolah, paused), placeholderData: keepPreviousData });

  const isUnanswered = hasText && (students.isError || students.isPaused);
  const isSearching = hasText && (text !== paused || students.isFetching);
  const pages = hasText && record ? menuHits(officeMenu(record, schoolName), text) : [];
  const found = (hasText && students.data) || [];
  const sections = [
    { label: 'Fitur & Navigasi', items: pages.map((item): Hit => ({ kind: 'menu', item })) },
    { label: 'Data Siswa', items: found.map((student): Hit => ({ kind: 'student', student })) },
  ].filter(({ items }) => items.length > 0);

  const choose = (hit: Hit) => {
    if (hit.kind === 'menu') navigate(hit.item.path);
    else navigate('/siswa', { state: { targetNis: hit.student.nis } });
    onClose();
  };

  return (
    <Dialog.Root
      open={isOpen}
      onOpenChange={(next, details) => {
        if (details.reason === 'escape-key') {
          details.cancel();
          details.allowPropagation();
        } else if (!next) onClose();
      }}
    >
      <Dialog.Portal>
        <Dialog.Backdrop className="fixed inset-0 z-panel animate-fade bg-ink/45 backdrop-blur-sm" />
        <Dialog.Viewport className="fixed inset-0 z-panel flex items-start justify-center px-3 pt-[calc(var(--safe-top)+0.75rem)] sm:pt-[12dvh]">
          <Dialog.Popup
            aria-label="Pencarian"
            // On touch screens too: whoever opens this wants to type.
            initialFocus={field}
            className="flex max-h-[70dvh] w-full max-w-xl animate-rise flex-col overflow-hidden rounded-panel bg-card shadow-panel outline-none"
          >
            <Autocomplete.Root
              open
              inline
              items={sections}
              filter={null}
              autoHighlight="always"
              keepHighlight
              value={text}
              onValueChange={(next, details) => {
                if (details.reason !== 'item-press') setText(next);
              }}
            >
              <div className="flex shrink-0 items-center gap-3 py-2 pr-2 pl-4">
                <Search className="size-5 shrink-0 text-muted" />
                <Autocomplete.Input
                  ref={field}
                  enterKeyHint="go"
                  placeholder="Cari menu, fitur, atau nama siswa..."
                  aria-label="Cari menu, fitur, atau nama siswa..."
                  className="h-11 min-w-0 flex-1 text-ellipsis bg-transparent text-base outline-none placeholder:text-faint"
                />
                <IconButton icon={X} label="Tutup" onClick={onClose} />
              </div>
              <div className="relative h-px shrink-0 overflow-hidden bg-line">
                {isSearching && <span className="office-progress absolute inset-y-0 w-1/3 bg-accent" />}
              </div>
              <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
                {!hasText && (
                  <div className="flex flex-col items-center gap-1 px-6 py-12 text-center text-muted text-sm">
                    <Search className="mb-3 size-10 text-edge" strokeWidth={1.5} />
                    <p className="font-medium text-ink">Ketik apa saja untuk mulai mencari.</p>
                    <p className="pointer-coarse:hidden">
                      <kbd className={keyCap}>Ctrl</kbd> + <kbd className={keyCap}>K</kbd> untuk membuka
                      pintasan ini kapan saja.
                    </p>
                  </div>
                )}
                {hasText && !isSearching && !isUnanswered && sections.length === 0 && (
                  <p className="px-6 py-12 text-center text-muted text-sm">
                    Tidak ditemukan hasil untuk "{text}"
                  </p>
                )}
                <Autocomplete.List className="empty:hidden">
                  {(section: (typeof sections)[number]) => (
                    <Autocomplete.Group key={section.label} items={section.items} className="p-2">
                      <Autocomplete.GroupLabel className="px-3 pt-1 pb-1.5 font-medium text-faint text-xs">
                        {section.label}
                      </Autocomplete.GroupLabel>
                      <Autocomplete.Collection>
                        {(hit: Hit) => (
                          <HitRow
                            key={hit.kind === 'menu' ? hit.item.id : `${hit.student.nis}-${hit.student.nama}`}
                            hit={hit}
                            onChoose={() => choose(hit)}
                          />
                        )}
                      </Autocomplete.Collection>
                    </Autocomplete.Group>
                  )}
                </Autocomplete.List>
                {isUnanswered && (
                  <RetryLine
                    text="Data siswa belum bisa dicari."
                    busy={students.isFetching}
                    onRetry={() => void students.refetch()}
                  />
                )}
              </div>
            </Autocomplete.Root>
          </Dialog.Popup>
        </Dialog.Viewport>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

function HitRow({ hit, onChoose }: { hit: Hit; onChoose: () => void }) {
  const { icon: HitIcon, color } =
    hit.kind === 'menu' ? hit.item : { icon: GraduationCap, color: 'text-cyan-700' };
  return (
    <Autocomplete.Item value={hit} onClick={onChoose} className={hitClass}>
      <span
        className={cx(
          'grid size-9 shrink-0 place-items-center rounded-control bg-sunken group-data-highlighted:bg-card',
          color,
        )}
      >
        <HitIcon className="size-5" />
      </span>
      <span className="min-w-0 flex-1">
        {hit.kind === 'menu' ? (
          <>
            <span className="block truncate font-medium text-sm">{hit.item.label}</span>
            <span className="block truncate text-muted text-xs">{hit.item.path}</span>
          </>
        ) : (
          <>
            <span className="flex items-center gap-2">
              <span className="truncate font-medium text-sm">{hit.student.nama}</span>
              <Badge>{hit.student.kelas || '?'}</Badge>
            </span>
            <span className="block truncate text-muted text-xs">NIS: {hit.student.nis || '-'}</span>
          </>
        )}
      </span>
      <CornerDownLeft className="size-4 shrink-0 text-muted opacity-0 group-data-highlighted:opacity-100" />
    </Autocomplete.Item>
  );
}
