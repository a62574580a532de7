/*
 * Shows the pupils of one task and lets the teacher store a verdict or a note for each. The stored
 * data stays in the props; local state holds typed notes and short-lived marks for saving,
 * reminding and fading. Verdicts and notes both go through save, which reports failures itself and
 * answers with a boolean. After a first verdict, judge moves the teacher on: under the filter
 * 'belum' the row fades out, otherwise a narrow screen scrolls to the next unchecked pupil.
 */
import { BellRing, BookCheck, Check, Save } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { scrollToHeight } from '@/core/app/pageScroll';
import { messageOf } from '@/core/lib/text';
import { buzz } from '@/core/widgets/buzz';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { StatusButtons, type StatusOption } from '@/ui/StatusButtons';
import { TextField } from '@/ui/TextField';
import { useMediaQuery } from '@/ui/useMediaQuery';
import type { HomeworkTask } from '../shared/homework';
import { type Finding, saveVerifikasi } from './mutations';
import type { HomeworkSignOff } from './queries';
import { type SignOffFilter, shownSignOffs, UNCHECKED, type Verdict } from './signOffs';
import { handleIngatkanSiswa } from './verifikasiActions';

/**
 * The value is what judge passes on to be stored; the label is display text and can change without
 * touching data.
 */
const VERDICTS: StatusOption<Verdict>[] = [
  { value: 'lengkap', label: 'Lengkap', tone: 'good' },
  { value: 'revisi', label: 'Revisi', tone: 'attention' },
  { value: 'tidak_mengerjakan', label: 'Tidak Ada', tone: 'trouble' },
];
const SAVED_MS = 1500;
/**
 * Has to agree with duration-200 on the row. A shorter time would remove the row in mid-fade, a
 * longer one would leave an invisible row taking up space.
 */
const FADE_MS = 200;
/**
 * Used by the header and by each row, so that their four columns line up from the md breakpoint
 * upwards.
 */
const COLUMNS = 'md:grid-cols-[minmax(0,5fr)_minmax(0,5fr)_17rem_minmax(0,5fr)]';

interface SignOffListProps {
  tugas: HomeworkTask;
  signOffs: readonly HomeworkSignOff[];
  cari: string;
  filter: SignOffFilter;
}

/**
 * Depends on the id given to the li below and on a fieldset inside that row. The escape is needed
 * because an id such as a.b would otherwise be read as an id followed by a class. Gives null when
 * the row isn't on the page.
 */
const buttonsOf = (id: string) => document.querySelector(`#paraf-${CSS.escape(id)} fieldset`);

/** The pupils with their parents' signature, the verdict on the book, and a note. */
export function SignOffList({ tugas, signOffs, cari, filter }: SignOffListProps) {
  // Typed notes by sign-off id. A missing entry means that the field shows the stored
  // catatan_guru.
  const [notes, setNotes] = useState<Record<string, Finding>>({});
  const [saved, setSaved] = useState<string | null>(null);
  // Holds a siswa_nis, not a sign-off id as saved does.
  const [reminded, setReminded] = useState<string | null>(null);
  // The sign-off as it was before its verdict, kept while its row fades.
  const [leaving, setLeaving] = useState<HomeworkSignOff | null>(null);
  const [isResting, setResting] = useState(false);
  // The same width as Tailwind's default md breakpoint, so the choices made in code change
  // together with the classes.
  const isWide = useMediaQuery('(width >= 48rem)');
  // The copy from before the verdict takes the place of the fresh one. Under 'belum' a pupil just
  // stored as 'lengkap' would otherwise drop out at once, with no row left to fade.
  const shown = shownSignOffs(
    leaving ? signOffs.map(signOff => (signOff.id === leaving.id ? leaving : signOff)) : signOffs,
    cari,
    filter,
  );

  // Resolves to true once stored and to false after showing the error, so callers need no catch of
  // their own. On failure the typed note stays in notes and can be sent again.
  async function save(signOff: HomeworkSignOff, check: Finding): Promise<boolean> {
    const { id } = signOff;
    try {
      await saveVerifikasi(tugas, signOff, check);
    } catch (error) {
      const text = messageOf(error) || 'Gagal memperbarui status verifikasi.';
      void dialogService.fire('Gagal Menyimpan', text, 'error');
      return false;
    }
    // From now on the field follows what is stored, unless somebody has typed on.
    setNotes(({ [id]: note, ...others }) =>
      note && note.catatan !== check.catatan ? { ...others, [id]: note } : others,
    );
    setSaved(id);
    // Clears the mark just when it still belongs to this row. If A is saved and B one second
    // later, A's timer finds B and leaves its tick alone.
    setTimeout(() => setSaved(last => (last === id ? null : last)), SAVED_MS);
    return true;
  }

  // Stores the verdict together with any note typed for the pupil. Moving on happens only after a
  // successful save of a pupil who was unchecked; correcting an earlier verdict leaves the view
  // where it is.
  async function judge(signOff: HomeworkSignOff, status: Verdict): Promise<void> {
    buzz();
    // Measured before the save, while the buttons are still where the thumb touched them. The
    // fallback 0 switches the scrolling below off.
    const top = buttonsOf(signOff.id)?.getBoundingClientRect().top ?? 0;
    const wasUnchecked = signOff.status_guru === UNCHECKED;
    // Spreading a missing note adds nothing, so a verdict without typing sends the status alone
    // and no catatan.
    const isSaved = await save(signOff, { status, ...notes[signOff.id] });
    if (!isSaved || !wasUnchecked) return;
    if (filter === 'belum') {
      // The next pupil slides under the thumb: a second tap must not judge a stranger.
      setLeaving(signOff);
      // Taps are ignored for 400 ms, but the row is gone after 200 ms. That leaves 200 ms in which
      // the rows that moved up can be seen before they can be hit.
      setResting(true);
      setTimeout(() => setLeaving(null), FADE_MS);
      setTimeout(() => setResting(false), 2 * FADE_MS);
      return;
    }
    // Looks only below the judged row, in the list as it was when the button was tapped. After the
    // last unchecked pupil there is no next one, and the page stays put.
    const next = shown
      .slice(shown.findIndex(({ id }) => id === signOff.id) + 1)
      .find(({ status_guru }) => status_guru === UNCHECKED);
    // Passes the old height along so that the next pupil's buttons can come to rest where the last
    // ones were. A top of 0 or less means that the place was unknown or not below the upper edge
    // of the window.
    if (next && top > 0 && !isWide) scrollToHeight(buttonsOf(next.id), top);
  }

  // Without typing, the stored note is sent again, with the sign-off itself as filledFrom. The
  // result can be dropped because save has already shown any error.
  const saveNote = (signOff: HomeworkSignOff) =>
    void save(signOff, notes[signOff.id] ?? { catatan: signOff.catatan_guru ?? '', filledFrom: signOff });

  // The row turns busy when the action calls back, not at the click. The mark is cleared when the
  // action has ended, whether or not it ever called back.
  async function remind({ siswa_nis, siswa }: HomeworkSignOff): Promise<void> {
    await handleIngatkanSiswa(tugas, siswa_nis, siswa?.nama || 'Siswa', () => setReminded(siswa_nis));
    setReminded(null);
  }

  // Tells a class without pupils from a search or filter that matches nobody. The hooks have to
  // stay above this early return.
  if (shown.length === 0) {
    const title =
      signOffs.length > 0
        ? 'Tidak ada data siswa yang cocok dengan filter.'
        : 'Belum ada siswa di kelas ini.';
    return <EmptyState icon={BookCheck} title={title} />;
  }
  return (
    <>
      <div
        aria-hidden
        className={cx(
          'sticky top-7 z-1 hidden gap-4 border-line border-b bg-sunken px-5 py-2 font-medium text-muted text-xs md:grid',
          COLUMNS,
        )}
      >
        <span>Siswa</span>
        <span>Paraf Ortu (Didampingi)</span>
        <span>Verifikasi Buku di Kelas</span>
        <span>Catatan untuk Ortu/Siswa</span>
      </div>
      <ul className={cx('divide-y divide-line', isResting && 'pointer-events-none')}>
        {shown.map(signOff => {
          const { id, siswa, is_confirmed, siswa_nis } = signOff;
          const name = siswa?.nama || 'Siswa';
          return (
            <li
              key={id}
              id={`paraf-${id}`}
              className={cx(
                'grid grid-cols-[minmax(0,1fr)_auto] items-center gap-x-3 gap-y-2 px-4 py-3 transition-opacity duration-200 md:gap-4 md:px-5 md:py-2',
                COLUMNS,
                leaving?.id === id && 'opacity-0',
              )}
            >
              <div className="flex min-w-0 items-center gap-2.5">
                <Avatar name={siswa?.nama || '?'} />
                <div className="min-w-0">
                  <p className="truncate font-medium">{name}</p>
                  <p className="text-muted text-xs tabular-nums">NIS: {siswa?.nis || '-'}</p>
                </div>
              </div>
              <div className="flex flex-wrap items-center justify-end gap-x-1.5 md:justify-start">
                <Signature signOff={signOff} isWide={isWide} />
                {!is_confirmed && (
                  <RemindButton
                    isWide={isWide}
                    busy={reminded === siswa_nis}
                    onClick={() => void remind(signOff)}
                  />
                )}
              </div>
              {signOff.catatan_ortu && !isWide && (
                <p className="col-span-full text-muted text-sm italic">“{signOff.catatan_ortu}”</p>
              )}
              <StatusButtons
                label={`Verifikasi Buku di Kelas: ${name}`}
                options={VERDICTS}
                value={signOff.status_guru as Verdict}
                onChange={status => void judge(signOff, status)}
                className="max-md:col-span-full"
              />
              <form
                className="flex items-center gap-1 max-md:col-span-full"
                onSubmit={event => {
                  // Keeps the browser from reloading the page. Enter in the field and the save
                  // button both arrive here.
                  event.preventDefault();
                  saveNote(signOff);
                }}
              >
                <TextField
                  aria-label={`Catatan untuk ${name}`}
                  placeholder={isWide ? 'Ketik catatan & Enter...' : 'Catatan untuk siswa/ortu...'}
                  enterKeyHint="done"
                  value={notes[id]?.catatan ?? signOff.catatan_guru ?? ''}
                  onChange={catatan => {
                    // filledFrom is set at the first keystroke and then kept, because the older
                    // entry is spread over it. If the stored note was 'A' when typing began and
                    // becomes 'B' meanwhile, filledFrom still says 'A', while catatan follows each
                    // keystroke.
                    const { catatan_guru } = signOff;
                    setNotes({ ...notes, [id]: { filledFrom: { catatan_guru }, ...notes[id], catatan } });
                  }}
                  className="flex-1"
                />
                <IconButton
                  type="submit"
                  icon={saved === id ? Check : Save}
                  label="Simpan Catatan"
                  className={cx(saved === id && 'bg-good-soft text-good!')}
                />
              </form>
            </li>
          );
        })}
      </ul>
    </>
  );
}

/**
 * On a narrow screen this leaves out the time and the parent's note; the row itself shows the note
 * there.
 */
function Signature({ signOff, isWide }: { signOff: HomeworkSignOff; isWide: boolean }) {
  if (!signOff.is_confirmed) return <Badge>Belum Diparaf</Badge>;
  // Without confirmed_at this stays empty and the badge stands alone. The time is shown in the
  // time zone of the device.
  const signedAt =
    signOff.confirmed_at &&
    new Date(signOff.confirmed_at).toLocaleString('id-ID', {
      day: 'numeric',
      month: 'short',
      hour: '2-digit',
      minute: '2-digit',
    });
  return (
    <span className="min-w-0">
      <Badge tone="good" icon={Check}>
        Didampingi Ortu
      </Badge>
      {isWide && <span className="ml-1.5 text-muted text-xs">{signedAt}</span>}
      {isWide && signOff.catatan_ortu && (
        <span className="mt-0.5 block text-muted text-xs italic">“{signOff.catatan_ortu}”</span>
      )}
    </span>
  );
}

interface RemindButtonProps {
  isWide: boolean;
  busy: boolean;
  onClick: () => void;
}

/**
 * The same sentence is the tooltip of the wide button and the label of the icon button, which has
 * no visible text.
 */
function RemindButton({ isWide, ...button }: RemindButtonProps): ReactNode {
  const title = 'Kirim pengingat khusus ke orang tua siswa ini';
  return isWide ? (
    <Button size="sm" variant="ghost" icon={BellRing} title={title} {...button}>
      Ingatkan
    </Button>
  ) : (
    <IconButton size="sm" icon={BellRing} label={title} {...button} />
  );
}
