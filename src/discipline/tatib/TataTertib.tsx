/*
 * Draws the discipline book for roles that may use it and a refusal for the others. Book reads the
 * school's paradigm, and that choice sets the wording, the accent colour and what the tabs are
 * given. The open tab, the open dialog and the half-filled record live in Book, so a card scanned
 * in a dialog can fill the form on another tab. The paradigm window opens by itself while the
 * school has made no choice, or whenever somebody presses the button in the header.
 */
import { useQuery } from '@tanstack/react-query';
import { House, PencilLine, Scale, Trophy } from 'lucide-react';
import { Activity, useLayoutEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { usePlace } from '@/core/app/usePlace';
import { formatLongDate, parseDay } from '@/core/lib/dates';
import { firstName } from '@/core/lib/greeting';
import { messageOf } from '@/core/lib/text';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { useTatibInfo } from '@/core/tours/useFeatureTour';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { ErrorState } from '@/ui/ErrorState';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { PageHeader } from '@/ui/PageHeader';
import { type Accent, useAccent } from '@/ui/useAccent';
import { isBookAdmin, mayUseBook } from '../shared/access';
import { type RollStudent, studentByCard } from '../shared/roll';
import { BookDialogs, type OpenDialog } from './BookDialogs';
import { HomeTab } from './HomeTab';
import { ParadigmaTatibModal } from './ParadigmaTatibModal';
import { PeringkatTab } from './PeringkatTab';
import { type Paradigm, saveParadigm, schoolParadigm, WORDS } from './paradigm';
import { RecordTab } from './record/RecordTab';
import { EMPTY_RECORD, isBegun } from './record/recordForm';

/**
 * These ids must match the ones in places below: onChoose casts the id it gets to this type, so
 * the compiler won't notice a tab that exists in only one of them.
 */
type BookTab = 'home' | 'input' | 'peringkat';

/** The discipline book: late arrivals, violations, awards and restitution, in the school's own paradigm. */
export function TataTertib() {
  // Nothing is drawn without a session. The role is checked before Book mounts, so a refused user
  // never starts its queries.
  const user = useSession();
  if (!user) return null;
  return mayUseBook(user.role) ? <Book user={user} /> : <Refusal />;
}

function Refusal() {
  const navigate = useNavigate();
  return (
    <div className="grid min-h-dvh place-items-center">
      <EmptyState
        icon={Scale}
        title="Akses Ditolak"
        text="Portal ini dilindungi secara ketat. Hanya Tim Kedisiplinan, Guru BK, dan Administrator yang diizinkan untuk mengakses modul ini."
        action={
          <Button variant="primary" onClick={() => navigate('/')}>
            Kembali ke Beranda RORUZO
          </Button>
        }
      />
    </div>
  );
}

/**
 * Title and text of the toast after a successful save. The Record type makes the compiler ask for
 * an entry whenever a paradigm is added.
 */
const MODE_SAVED: Record<Paradigm, [title: string, text: string]> = {
  sra: [
    'Mode SRA / MRA Aktif',
    'Sistem kini menggunakan disiplin positif, apresiasi karakter, dan pemulihan restitusi.',
  ],
  konvensional: ['Mode Konvensional Aktif', 'Sistem kini menggunakan akumulasi poin sanksi konvensional.'],
};

/**
 * Calls all its hooks before the early return for an unknown paradigm further down, since React
 * needs the same hooks in the same order on each render.
 */
function Book({ user }: { user: SessionUser }) {
  const { id_sekolah } = user;
  const today = useToday();
  const isAdmin = isBookAdmin(user.role);
  const stored = useQuery(schoolParadigm(id_sekolah));
  // On a device that doesn't know it a failed read must not make another school of this one.
  const isUnknown = stored.isError && stored.data === undefined;
  // Stands in while the read is under way and for a school that hasn't chosen. A failed read with
  // nothing stored also lands here, but isUnknown then replaces the page before this value is
  // shown.
  const paradigm = stored.data ?? 'sra';
  const words = WORDS[paradigm];

  const [tab, setTab] = usePlace<BookTab>('tab', 'home');
  // One value for all dialogs, so at most one is open; null closes it.
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  // Kept here and not in RecordTab because openScannedStudent has to read and replace it.
  const [record, setRecord] = useState(EMPTY_RECORD);
  // Until a school has chosen its paradigm, the choice opens by itself.
  const [asksParadigm, setAsksParadigm] = useState<boolean | null>(null);
  // TanStack Query reports success while it shows placeholder data, so that case is ruled out.
  // Otherwise the choice could open before the school's real answer has arrived.
  const isUnchosen = stored.isSuccess && !stored.isPlaceholderData && !stored.data;
  // Whoever can't choose reads it once.
  const info = useTatibInfo();
  // An admin is asked for as long as the school has no paradigm; anybody else sees the window only
  // until their info is marked as completed.
  const opensByItself = isUnchosen && (isAdmin || !info.isCompleted);
  // In the native app, back leads to the home tab first. On the home tab the handler is off.
  useCustomBack(() => setTab('home'), isNative() && tab !== 'home');

  // Closes the window first, then saves. It sets false and not null, because null would hand the
  // decision back to opensByItself and could open the window again. If the save doesn't succeed,
  // the warning says that the mode holds on this device only.
  async function selectTatibMode(mode: Paradigm) {
    setAsksParadigm(false);
    const isSaved = await saveParadigm(id_sekolah, mode);
    const [title, text] = MODE_SAVED[mode];
    if (isSaved) return void dialogService.fire({ toast: true, timer: 1800, icon: 'success', title, text });
    void dialogService.fire(
      'Pengaturan sekolah belum tersimpan',
      'Mode ini baru berlaku di perangkat Anda. Periksa koneksi, lalu pilih lagi.',
      'warning',
    );
  }

  // Takes the text of a scanned card to a student and puts that student into the record form. The
  // scanner closes first, and the loading notice is closed on both the failing and the succeeding
  // path before another message appears.
  async function openScannedStudent(text: string) {
    setDialog(null);
    dialogService.loading('Mencari Siswa...');
    let found: RollStudent | null;
    try {
      found = await studentByCard(id_sekolah, text);
    } catch (error) {
      dialogService.close();
      return void dialogService.fire('Siswa belum bisa dicari', messageOf(error), 'error');
    }
    dialogService.close();
    if (!found) {
      const reason = `Siswa dengan NIS ${text} tidak ditemukan. Pastikan data siswa ini terdaftar.`;
      return void dialogService.fire('Tidak Ditemukan', reason, 'error');
    }
    // Switches before asking, so that whoever must decide about the unsaved record has it in view.
    setTab('input');
    // A record without a student doesn't count as somebody else's: what was filled in before the
    // scan is kept. With student 1002 in the form, scanning 1002 again asks nothing, while
    // scanning 1010 asks first if the record has been begun.
    const isOther = record.student !== null && record.student.nis !== found.nis;
    if (isOther && isBegun(record)) {
      const { isConfirmed } = await dialogService.fire({
        icon: 'warning',
        title: `Catatan ${record.student?.nama} belum disimpan`,
        text: `Buang isiannya dan mulai catatan baru untuk ${found.nama}?`,
        danger: true,
        restsOn: [],
        confirmButtonText: 'Ya, Mulai Baru',
        showCancelButton: true,
        cancelButtonText: 'Lanjut Mengisi',
      });
      // Declining leaves the old record and its student as they were, with the form open.
      if (!isConfirmed) return;
    }
    // Another student starts from the empty record; the same student, or a first one, joins what
    // is already filled in.
    setRecord({ ...(isOther ? EMPTY_RECORD : record), student: found });
    const name = `${found.nama} (${found.kelas ?? '-'})`;
    void dialogService.fire({
      toast: true,
      timer: 1500,
      icon: 'success',
      title: 'Siswa Ditemukan!',
      text: name,
    });
  }

  // Shared by the menu and the bar. The label of the input tab follows the paradigm's wording.
  const places = [
    { id: 'home', label: 'Beranda', icon: House },
    { id: 'input', label: words.record, icon: PencilLine, raised: 'bg-accent' },
    { id: 'peringkat', label: 'Peringkat', icon: Trophy },
  ];

  if (isUnknown)
    return (
      <div className="grid min-h-dvh place-items-center">
        <ErrorState
          title="Mode kedisiplinan sekolah belum bisa dimuat"
          alone
          busy={stored.isFetching}
          onRetry={() => void stored.refetch()}
        />
      </div>
    );

  // React's Activity keeps the state of a hidden tab but cleans up its effects until it is shown
  // again. Replacing it with a plain condition would drop whatever a tab holds in its own state
  // each time somebody leaves it.
  return (
    <>
      <ParadigmColour accent={words.accent} />
      <ModuleFrame
        menu={[{ label: 'Buku', places }]}
        bar={places}
        barMenu={[]}
        chosen={tab}
        onChoose={id => setTab(id as BookTab)}
        header={tabs => (
          <PageHeader
            module={Scale}
            back="/"
            title={`Halo, ${firstName(user.nama)}`}
            note={
              <>
                {formatLongDate(parseDay(today))} ·{' '}
                <button
                  type="button"
                  title={
                    isAdmin
                      ? 'Klik untuk melihat detail atau mengganti mode kedisiplinan (Admin)'
                      : 'Klik untuk melihat keterangan detail paradigma kedisiplinan'
                  }
                  onClick={() => setAsksParadigm(true)}
                  // As tall as a thumb, though the line isn't.
                  className="relative font-semibold underline decoration-white/50 underline-offset-4 after:absolute after:-inset-3"
                >
                  <span className="lg:hidden">{words.badge}</span>
                  <span className="max-lg:hidden">
                    {words.pill}
                    {isAdmin && ' · Ganti'}
                  </span>
                </button>
              </>
            }
            actions={tabs}
          />
        )}
      >
        <Activity mode={tab === 'home' ? 'visible' : 'hidden'}>
          <HomeTab user={user} paradigm={paradigm} today={today} onOpen={setDialog} />
        </Activity>
        {/* A half-filled form waits while somebody looks something up. */}
        <Activity mode={tab === 'input' ? 'visible' : 'hidden'}>
          <RecordTab
            user={user}
            paradigm={paradigm}
            record={record}
            onRecord={setRecord}
            onOpenRules={isAdmin ? () => setDialog('rules') : undefined}
          />
        </Activity>
        <Activity mode={tab === 'peringkat' ? 'visible' : 'hidden'}>
          <PeringkatTab user={user} paradigm={paradigm} />
        </Activity>
      </ModuleFrame>
      <BookDialogs
        user={user}
        paradigm={paradigm}
        today={today}
        open={dialog}
        onClose={() => setDialog(null)}
        onScanned={text => void openScannedStudent(text)}
      />
      <ParadigmaTatibModal
        isOpen={asksParadigm ?? opensByItself}
        currentMode={paradigm}
        isAdmin={isAdmin}
        onSelect={mode => void selectTatibMode(mode)}
        onClose={() => {
          // False outranks opensByItself in the ?? above, so the window stays shut while this page
          // is mounted. Only non-admins are marked as having read it; an admin who closes it
          // without choosing is asked again on a later visit.
          setAsksParadigm(false);
          if (!isAdmin) info.markCompleted();
        }}
      />
    </>
  );
}

/** The frame gives the page its module's colour when both are drawn for the first time; the paradigm's comes after it. */
function ParadigmColour({ accent }: { accent: Accent }) {
  // Setting state in a layout effect makes React render again before the browser paints. Colour
  // therefore joins one pass after the frame, without a visible flash of the first colour.
  const [isFramed, setFramed] = useState(false);
  useLayoutEffect(() => setFramed(true), []);
  return isFramed && <Colour accent={accent} />;
}

/**
 * Draws nothing. It exists as a component because a hook can't be called conditionally, while a
 * component can be mounted conditionally.
 */
function Colour({ accent }: { accent: Accent }) {
  useAccent(accent);
  return null;
}
