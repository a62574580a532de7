/*
 * Moves students into their next class or graduates them, in one of three modes picked on the
 * first screen. The students, the proposed ticks and the words are worked out anew at each render
 * from the book, the repeat decisions and the few choices held in state. Every mode ends in run,
 * which asks for confirmation, does the work through move and closes the panel on success. Nothing
 * is written before that confirmation, and the checks ahead of it end with a message instead.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowLeft, ArrowUp, GraduationCap, Split } from 'lucide-react';
import { type Key, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { useNewest } from '@/core/backend/useNewest';
import { classAsWritten } from '@/core/lib/classNames';
import { schoolPeriods } from '@/core/lib/schoolPeriods';
import { isEnrolled } from '@/core/lib/students';
import { Button } from '@/ui/Button';
import { Combobox } from '@/ui/Combobox';
import type { Icon } from '@/ui/icon';
import { Panel } from '@/ui/Panel';
import { TextField } from '@/ui/TextField';
import { askAndDo } from '../askAndDo';
import { sexLetter } from '../student';
import { useOpening } from '../useOpening';
import { moveStudents } from './mutations';
import {
  choosesMajor,
  exampleAfter,
  finalClasses,
  mergeQuestion,
  promotionTitles,
  promotionWords,
  renamedNote,
  unclosedNote,
} from './promotion';
import { type ListedStudent, repeatingStudents } from './queries';
import type { IndexedBook } from './studentList';
import { TickList } from './TickList';

interface PromotionPanelProps {
  idSekolah: string;
  open: boolean;
  /**
   * Students and class names both come from here, so the counts and lists follow the book as it
   * changes.
   */
  book: IndexedBook;
  /** Of all classes, the empty ones included. */
  names: readonly string[];
  onClose: () => void;
  /**
   * Told the target class after a promotion or a move, but not after a graduation, which has no
   * target.
   */
  onMoved: (kelas: string) => void;
}

/**
 * 'lulus' works on whole classes and changes the status; the other two work on ticked students of
 * one class and change the class. 'linear' starts with ticks set, 'penjurusan' with none.
 */
type Mode = 'lulus' | 'linear' | 'penjurusan';

/** The new school year: the last classes graduate, the others go up, whole or by chosen major. */
export function PromotionPanel({ idSekolah, open, book, names, onClose, onMoved }: PromotionPanelProps) {
  // Null shows the first screen with the three choices.
  const [mode, setMode] = useState<Mode | null>(null);
  const [from, setFrom] = useState<string | null>(null);
  // Kept as typed. Checks and writes use target, which is derived from it below.
  const [to, setTo] = useState('');
  /** Null until somebody changes what is proposed. */
  const [ticked, setTicked] = useState<ReadonlySet<Key> | null>(null);
  /** Null until somebody changes what is proposed. */
  const [leaving, setLeaving] = useState<ReadonlySet<Key> | null>(null);
  const [isBusy, setBusy] = useState(false);
  // Ticks go back to null and not to empty sets: null lets the proposals apply, while an empty set
  // would mean that somebody had unticked everything.
  useOpening(open, () => {
    setMode(null);
    setFrom(null);
    setTo('');
    setTicked(null);
    setLeaving(null);
  });

  // Leaves out whoever is no longer enrolled, even if this class still stands in the record. The
  // hints, the merge question and the moves all count through here, so they agree with each other.
  const studentsIn = (kelas: string) =>
    book.students.flatMap(({ student }) =>
      student.kelas === kelas && isEnrolled(student.status) ? [student] : [],
    );
  const candidates = from ? studentsIn(from) : [];
  // The NIS numbers of those who repeat the year, by decision of their report cards.
  const decided = useQuery({ ...repeatingStudents(idSekolah), enabled: open });
  // Also false while the decisions are unread, so false alone doesn't prove that somebody goes up.
  // That is why graduate and promote refuse to go on without decided.data.
  const repeats = ({ nis }: { nis: string }) => decided.data?.includes(nis) === true;
  /** A class goes up with everybody but those who repeat the year; for a new class students are picked one by one. */
  const proposed = mode === 'linear' ? candidates.filter(student => !repeats(student)) : [];
  // In a class of 30 with 2 repeating, 28 are ticked for 'linear' and 0 for 'penjurusan'. Until
  // somebody touches the list this follows the decisions as they arrive; after that the user's own
  // ticks hold.
  const chosen = ticked ?? new Set<Key>(proposed.map(({ id }) => id));
  // Ticks hold the ids of one class's students, so they are dropped whenever the class or the mode
  // is set. The target already typed stays.
  const show = (next: Mode, kelas: string | null) => {
    setMode(next);
    setFrom(kelas);
    setTicked(null);
  };
  const finals = finalClasses(book.classes);
  // All final classes are proposed for graduation until the user changes the ticks.
  const graduating = leaving ?? new Set<Key>(finals);
  // Goes through the book's classes and not the ticks, so the names come in the book's order and a
  // ticked class that has left the book meanwhile falls out.
  const leavingClasses = book.classes.filter(kelas => graduating.has(kelas));
  // Those whom the pending action may touch. In the class modes this is the whole class, not just
  // the ticked ones, because the unticked are named or counted in the questions too.
  const affected = mode === 'lulus' ? leavingClasses.flatMap(studentsIn) : candidates;
  /** A report card may decide meanwhile that somebody stays. The office goes on with all the other students. */
  const newest = useNewest(affected.map(student => [student.id, repeats(student)]));
  const titles = promotionTitles(book.classes);
  // With a class chosen, that class decides whether the words speak of majors; before that, it
  // depends on whether the school has classes that choose one.
  const isMajor = from ? choosesMajor(from) : Boolean(titles.majors);
  // The field shows capitals by styling only, so the typed text may differ in case from the
  // school's own name for the class. Comparing it with from and counting who is already there both
  // need this form.
  const target = classAsWritten(to, names);
  const refuse = (text: string) => void dialogService.fire('Perhatian', text, 'warning');

  // Takes the same arguments as askAndDo and adds newest to the question as what the answer rests
  // on. The panel stays open with its choices if the work wasn't done, so that it can be tried
  // again. The result is handed back because only the caller knows the target to report.
  async function run(...[question, work, done]: Parameters<typeof askAndDo>) {
    setBusy(true);
    const isDone = await askAndDo({ ...question, restsOn: newest }, work, done);
    setBusy(false);
    if (isDone) onClose();
    return isDone;
  }

  // A staleTime of 0 has the periods read again even if they are cached, since a semester may have
  // been closed meanwhile. A failed read becomes null, which graduate turns into a refusal.
  const readPeriods = () =>
    queryClient.fetchQuery({ ...schoolPeriods(idSekolah), staleTime: 0 }).catch(() => null);
  /** Without them nobody would be warned that the marks aren't archived. */
  const refuseUnread = () => refuse('Data semester belum terbaca. Periksa koneksi, lalu coba lagi.');

  /** Others may have moved some of them since they were shown. */
  async function move(students: readonly ListedStudent[], to: Parameters<typeof moveStudents>[2]) {
    // Falling short isn't an error: if 26 of 28 were moved, the returned sentence says so. With
    // all of them moved nothing is returned.
    const moved = await moveStudents(idSekolah, students, to);
    if (moved < students.length)
      return `${moved} dari ${students.length} siswa diproses. Lainnya baru saja dipindahkan petugas lain.`;
  }

  // Reads the decisions again while the message is shown, so that the next attempt may find them.
  const refuseUndecided = () => {
    void decided.refetch();
    return refuse('Keputusan kenaikan kelas di rapor belum terbaca. Periksa koneksi, lalu coba lagi.');
  };

  // Repeating students of the leaving classes keep their status and are named in the question. The
  // periods must be read before asking, because the warning about unclosed ones is part of the
  // text.
  async function graduate() {
    if (!decided.data) return refuseUndecided();
    const staying = affected.filter(repeats);
    const leavers = affected.filter(student => !repeats(student));
    const count = leavers.length;
    const periods = await readPeriods();
    if (!periods) return refuseUnread();
    return run(
      {
        title: `Luluskan ${titles.finalYear}?`,
        text: [
          `Status ${count} siswa di kelas ${leavingClasses.join(', ')} akan diubah menjadi "Lulus/Alumni".`,
          ...(staying.length > 0
            ? [`Tinggal kelas menurut rapor: ${staying.map(({ nama }) => nama).join(', ')}.`]
            : []),
          ...unclosedNote(periods, count),
        ].join('\n\n'),
        confirmButtonText: 'Ya, Luluskan',
        danger: true,
      },
      () => move(leavers, { status: 'Lulus' }),
      { title: 'Berhasil', text: `Siswa ${titles.finalYear} telah diluluskan.` },
    );
  }

  // The order of checks matters: the target must be known before it can be compared or counted.
  // The button is always enabled in this mode, so these refusals are what tells the user what is
  // still lacking.
  async function promote() {
    if (!from || !target) return refuse('Pilih kelas asal dan kelas tujuan terlebih dahulu.');
    if (!decided.data) return refuseUndecided();
    if (chosen.size === 0) return refuse('Pilih minimal satu siswa untuk dipindahkan.');
    if (from === target) return refuse('Kelas asal dan kelas tujuan sama. Tulis kelas tujuan yang lain.');
    // Students already sitting in the target class. If there are any, merging the two classes
    // needs its own consent before the promotion itself is asked about.
    const staying = studentsIn(target).length;
    if (staying > 0) {
      const question = mergeQuestion({ from, coming: chosen.size, to: target, staying });
      const { isConfirmed } = await dialogService.fire({
        ...question,
        icon: 'warning',
        showCancelButton: true,
      });
      if (!isConfirmed) return;
    }
    const going = candidates.filter(({ id }) => chosen.has(id));
    // Whoever isn't ticked counts as repeating in the question, whether the report card or the
    // user decided it.
    const repeating = candidates.filter(({ id }) => !chosen.has(id));
    const words = promotionWords(from, target, chosen.size, repeating);
    // The count given to renamedNote is of those who don't move: with 2 left behind and 5 already
    // in the target it is 7.
    const isDone = await run(
      {
        title: 'Kenaikan Kelas Massal',
        text: [words.question, ...renamedNote(from, target, repeating.length + staying)].join('\n\n'),
        confirmButtonText: 'Ya, Lanjutkan',
      },
      () => move(going, { kelas: target }),
      { title: 'Selesai', text: words.done },
    );
    // Only after a promotion that was confirmed and done; run has already closed the panel by
    // then.
    if (isDone) onMoved(target);
  }

  // Doesn't wait for the report card decisions as promote does: this mode proposes nobody from
  // them, so each tick was set by hand. Students already in the target raise no separate question,
  // but count in the note together with those left behind.
  async function moveSelectedStudents() {
    const going = candidates.filter(({ id }) => chosen.has(id));
    if (!from || !target) return refuse('Masukkan kelas tujuan/jurusan baru.');
    if (going.length === 0) return refuse('Pilih minimal satu siswa untuk dipindahkan.');
    const isDone = await run(
      {
        title: 'Pindahkan Siswa?',
        text: [
          `Anda akan memindahkan ${going.length} siswa ke kelas ${target}. Lanjutkan?`,
          ...renamedNote(from, target, candidates.length - going.length + studentsIn(target).length),
        ].join('\n\n'),
        confirmButtonText: 'Ya, Pindahkan',
      },
      () => move(going, { kelas: target }),
      { title: 'Berhasil', text: `${going.length} siswa berhasil dipindah ke ${target}.` },
    );
    if (isDone) onMoved(target);
  }

  // Built at each render, so that titles and buttons follow the current counts. Where isReady can
  // be false the button is disabled; 'linear' leaves it to promote to explain what is missing.
  const actions: Record<Mode, { title: string; apply: string; isReady: boolean; work: () => unknown }> = {
    lulus: {
      title: `Kelulusan ${titles.finalYear}`,
      apply: `Luluskan (${graduating.size} Kelas)`,
      isReady: graduating.size > 0,
      work: graduate,
    },
    linear: { title: 'Kenaikan Linier', apply: 'Terapkan Pemindahan', isReady: true, work: promote },
    penjurusan: {
      title: isMajor ? 'Penjurusan Minat' : `Pembagian Kelas ${from ?? 'Baru'}`,
      apply: `Terapkan ${isMajor ? 'Penjurusan' : 'Pembagian'} (${chosen.size} Siswa)`,
      isReady: chosen.size > 0 && to !== '',
      work: moveSelectedStudents,
    },
  };
  // Null on the first screen, which therefore has the general title and no footer.
  const action = mode && actions[mode];
  const isWhole = mode === 'linear';
  const classLabel = isMajor ? 'Rombel Jurusan Baru' : 'Kelas Baru';

  return (
    <Panel
      open={open}
      onClose={onClose}
      title={action?.title ?? 'Manajemen Kenaikan Kelas'}
      footer={
        action && (
          <>
            <Button icon={ArrowLeft} onClick={() => setMode(null)}>
              Kembali
            </Button>
            <Button variant="primary" busy={isBusy} disabled={!action.isReady} onClick={action.work}>
              {isBusy ? 'Memproses...' : action.apply}
            </Button>
          </>
        )
      }
    >
      {!mode && (
        <div className="space-y-3">
          <Choice
            icon={ArrowUp}
            title={titles.linear}
            text="Naik kelas rombongan utuh. Kecualikan siswa yang tinggal kelas."
            onClick={() => show('linear', from)}
          />
          <Choice
            icon={Split}
            title={titles.penjurusan}
            text={
              titles.majors
                ? `Pilih siswa spesifik dari kelas ${titles.majors} untuk dimasukkan ke rombel jurusan baru.`
                : 'Pilih siswa satu per satu untuk dimasukkan ke kelas baru.'
            }
            onClick={() => show('penjurusan', from)}
          />
          <div className="border-line border-t pt-3">
            <Choice
              danger
              icon={GraduationCap}
              title={actions.lulus.title}
              text="Ubah status siswa kelas akhir menjadi Lulus/Alumni."
              onClick={() => setMode('lulus')}
            />
          </div>
        </div>
      )}
      {mode === 'lulus' && (
        <TickList
          title="Pilih Kelas"
          items={(finals.length > 0 ? finals : book.classes).map(kelas => ({
            key: kelas,
            label: kelas,
            hint: `${studentsIn(kelas).length} siswa`,
          }))}
          empty="Belum ada kelas."
          chosen={graduating}
          onChange={setLeaving}
        />
      )}
      {(isWhole || mode === 'penjurusan') && (
        <div className="grid gap-4 sm:grid-cols-2">
          <Combobox
            label={isWhole ? 'Pilih Kelas Asal' : 'Pilih Kelas Asal (Sumber)'}
            placeholder="-- Pilih Kelas --"
            options={isWhole ? book.classes.filter(kelas => !finals.includes(kelas)) : book.classes}
            value={from}
            onChange={kelas => show(mode, kelas)}
          />
          <TextField
            label={isWhole ? 'Ubah Menjadi (Kelas Tujuan)' : classLabel}
            placeholder={`Contoh: ${exampleAfter(book.classes, from)}`}
            value={to}
            onChange={setTo}
            className="[&_input:not(:placeholder-shown)]:uppercase"
          />
          {from && (
            <div className="sm:col-span-2">
              <TickList
                title={isWhole ? 'Siswa yang Naik Kelas' : 'Pilih Siswa'}
                items={candidates.map(student => ({
                  key: student.id,
                  label: student.nama.toUpperCase(),
                  hint: [student.nis, sexLetter(student.jk), repeats(student) && 'Tinggal Kelas']
                    .filter(Boolean)
                    .join(' • '),
                }))}
                empty="Tidak ada siswa di kelas ini."
                chosen={chosen}
                onChange={setTicked}
              />
            </div>
          )}
        </div>
      )}
    </Panel>
  );
}

/**
 * The danger flag changes only the colours; the confirmation is the caller's matter.
 */
interface ChoiceProps {
  icon: Icon;
  title: string;
  text: string;
  danger?: boolean;
  onClick: () => void;
}

/**
 * The icon is renamed with a capital because JSX takes a lowercase tag for an HTML element and not
 * for a component.
 */
const Choice = ({ icon: ChoiceIcon, title, text, danger, onClick }: ChoiceProps) => (
  <button
    type="button"
    onClick={onClick}
    className="flex w-full items-center gap-3.5 rounded-card border border-line p-4 text-left transition-colors hover:border-edge hover:bg-sunken"
  >
    <ChoiceIcon className={`size-6 shrink-0 ${danger ? 'text-trouble' : 'text-accent'}`} />
    <span>
      <span className={`block font-semibold text-sm ${danger ? 'text-trouble' : ''}`}>{title}</span>
      <span className="block text-muted text-sm">{text}</span>
    </span>
  </button>
);
