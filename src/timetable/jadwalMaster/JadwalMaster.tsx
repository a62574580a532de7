/*
 * Edits the master timetable of a school for the chosen semester. The outer editor loads the
 * timetable, holds the moves that are not saved yet and lays them over the loaded slots; it also
 * runs import, export and settings. The grids below it choose day and class, collect new moves
 * from the board and save them together. Other changes to a lesson have to wait until those moves
 * are saved. The moves live in the outer component because the export and the settings dialog need
 * them too.
 */
import {
  CalendarCog,
  Download,
  EllipsisVertical,
  FileDown,
  FileSpreadsheet,
  Save,
  Settings,
  Upload,
} from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { useBranding } from '@/core/branding/BrandingProvider';
import { weekdayName } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { usePeriod, usePeriodHold } from '@/core/lib/usePeriod';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { IconButton } from '@/ui/IconButton';
import { Menu } from '@/ui/Menu';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonList } from '@/ui/Skeleton';
import { HARI_LIST } from '../shared/periods';
import type { TimetableScope, TimetableSlot } from '../slots';
import { ClassWeekGrid } from './ClassWeekGrid';
import { type Moves, withMoves } from './clashes';
import { DayClassesGrid } from './DayClassesGrid';
import { hiddenPlaces, slotsByDay } from './gridPlan';
import { LazyDaySection } from './LazyDaySection';
import { Clash, deleteSlot, saveMoves } from './mutations';
import { PdfExportDialog } from './PdfExportDialog';
import { PeriodSettingsDialog } from './PeriodSettingsDialog';
import { periodSettings, type Timetable, useTimetable } from './queries';
import { SlotBoard } from './SlotBoard';
import { SlotFormDialog } from './SlotFormDialog';
import { draftOf, newDraft, type SlotDraft } from './slotDraft';
import { handleJadwalExport, handleJadwalImport, handleJadwalTemplate } from './workbooks';

/**
 * Stands for all days or all classes in the dropdowns, so no real day or class may have this name.
 * The PDF dialog gets null in its place.
 */
const ALL = '*';
/**
 * One shared empty map, used at the start and after saving. Its identity does not change, so
 * memoized values and grids are not redone for nothing. It must never be filled; new moves go into
 * a new map.
 */
const NO_MOVES: Moves = new Map();

export function JadwalMaster() {
  const user = useSession();
  // The key mounts the editor anew for another school, which drops unsaved moves and open dialogs
  // that belong to the former one. Without a session nothing is drawn.
  return user && <TimetableEditor key={user.id_sekolah} user={user} />;
}

const showBanner = (kind: 'success' | 'error', text: string) => dialogService.toast(text, kind);

/**
 * The day the page opens with. Sunday, which has no lessons here, becomes Monday.
 */
function startDay(): string {
  const today = weekdayName();
  return today === 'Minggu' ? 'Senin' : today;
}

function TimetableEditor({ user }: { user: SessionUser }) {
  const [{ tahun_ajaran, semester }] = usePeriod();
  const scope: TimetableScope = { id_sekolah: user.id_sekolah, tahun_ajaran, semester };
  const { appName } = useBranding();
  const timetable = useTimetable(scope);
  const [isImporting, setImporting] = useState(false);
  const [isSettingUp, setSettingUp] = useState(false);
  const [isOpening, opening] = useSaving(message => `Pengaturan jadwal belum bisa dibuka: ${message}`);
  const [isPrinting, setPrinting] = useState(false);
  const [moves, setMoves] = useState(NO_MOVES);
  const picker = useRef<HTMLInputElement>(null);
  const { data } = timetable;
  // Undefined until the timetable has loaded. Saved data and moves stay apart underneath, so a
  // reload of the data keeps the moves on top.
  const slots = useMemo(() => data && withMoves(data.slots, moves), [data, moves]);
  // The settings dialog and a running import both work on the scope of the current semester, so a
  // hold is requested while either is under way.
  usePeriodHold(isSettingUp || isImporting);

  async function importFile(file: File | undefined) {
    // Closing the file picker without a choice gives no file. The loaded timetable is needed as
    // well, because the import gets it along with the file.
    if (!file || !data) return;
    setImporting(true);
    await handleJadwalImport(file, scope, data);
    setImporting(false);
  }

  /** The form is filled with what holds now, not with what this page or device has kept. */
  async function openSettings() {
    // The dialog opens after the fetch has succeeded; if it fails, the message given to useSaving
    // is for the user and the dialog stays shut.
    if (await opening(() => queryClient.fetchQuery(periodSettings(scope)))) setSettingUp(true);
  }

  const tools = [
    {
      label: 'Unduh Template',
      title: 'Unduh Template Excel',
      icon: FileSpreadsheet,
      disabled: !data,
      // The template is made from the loaded timetable, without the moves that wait.
      onSelect: () => data && void handleJadwalTemplate(scope.id_sekolah, data, appName),
    },
    {
      label: isImporting ? 'Mengimpor...' : 'Upload Data',
      title: 'Upload Data Excel',
      icon: Upload,
      disabled: !data || isImporting,
      // The file input is hidden, so the button passes the click on to it.
      onSelect: () => picker.current?.click(),
    },
    {
      label: 'Unduh Data',
      title: 'Unduh Data',
      icon: Download,
      disabled: !data,
      // Exports what the screen shows, moves not yet saved included.
      onSelect: () => slots && void handleJadwalExport(slots, appName),
    },
  ];

  return (
    <Page width="full">
      <PageHeader
        title={
          <>
            Kelola Jadwal Master{' '}
            <Badge tone="accent">
              Semester {semester} {tahun_ajaran}
            </Badge>
          </>
        }
        note="Pengaturan jadwal pelajaran sekolah secara terpusat"
        actions={
          <>
            {tools.map(({ label, onSelect, ...tool }) => (
              <Button key={tool.title} {...tool} onClick={onSelect} className="max-lg:hidden">
                {label}
              </Button>
            ))}
            <IconButton
              icon={Settings}
              variant="quiet"
              label="Pengaturan Jadwal"
              disabled={!data}
              busy={isOpening}
              onClick={() => void openSettings()}
            />
            <Menu
              items={[
                ...tools,
                { label: 'Unduh PDF', icon: FileDown, disabled: !data, onSelect: () => setPrinting(true) },
              ]}
              trigger={
                <IconButton
                  icon={EllipsisVertical}
                  label="Impor dan ekspor"
                  variant="quiet"
                  className="lg:hidden"
                />
              }
            />
          </>
        }
      />
      <input
        ref={picker}
        type="file"
        accept=".xlsx, .xls"
        hidden
        aria-label="File jadwal"
        onChange={event => {
          void importFile(event.target.files?.[0]);
          // Emptied so that choosing the same file again still fires a change event, for example
          // after correcting it. The file itself has already been handed over.
          event.target.value = '';
        }}
      />
      <AsyncView
        query={timetable}
        loading={<SkeletonList rows={8} />}
        errorTitle="Gagal memuat data jadwal atau akun."
      >
        {loaded => (
          <TimetableGrids
            scope={scope}
            timetable={loaded}
            slots={slots ?? loaded.slots}
            moves={moves}
            onMoves={setMoves}
            isPrinting={isPrinting}
            onPrint={setPrinting}
          />
        )}
      </AsyncView>
      {data && (
        <PeriodSettingsDialog
          open={isSettingUp}
          onClose={() => setSettingUp(false)}
          scope={scope}
          settings={data.settings}
          moves={moves}
        />
      )}
    </Page>
  );
}

interface TimetableGridsProps {
  scope: TimetableScope;
  timetable: Timetable;
  /** With the moves that wait to be saved. */
  slots: readonly TimetableSlot[];
  /**
   * Needed beside the moved slots, which no longer tell which lessons have been moved.
   */
  moves: Moves;
  /**
   * Takes the complete new map, not an addition. The board's latest moves are spread after the
   * earlier ones, so a lesson moved twice keeps its last place.
   */
  onMoves: (moves: Moves) => void;
  isPrinting: boolean;
  onPrint: (isPrinting: boolean) => void;
}

/**
 * A constant for days without lessons: a fresh empty array on each render would defeat the memo of
 * DayClassesGrid.
 */
const NO_SLOTS: readonly TimetableSlot[] = [];

function TimetableGrids({
  scope,
  timetable,
  slots,
  moves,
  onMoves,
  isPrinting,
  onPrint,
}: TimetableGridsProps) {
  const { settings, slotClasses, gridClasses } = timetable;
  const [hari, setHari] = useState(startDay);
  const [chosenKelas, setKelas] = useState(ALL);
  const [draft, setDraft] = useState<SlotDraft | null>(null);
  const [isSaving, setSaving] = useState(false);
  // A class can vanish from the timetable while it is chosen, for instance when its last lesson is
  // deleted. The view then falls back to all classes instead of showing an empty grid.
  const kelas = slotClasses.includes(chosenKelas) ? chosenKelas : ALL;
  // A day chosen by name is shown even if it is not among the active days; the active days matter
  // for the view of all days.
  const days = hari === ALL ? settings.hariAktif : [hari];
  // A move counts only if its lesson is among the loaded ones. If slot 5 is the only one moved and
  // someone else deletes it, the next load makes this false, and the save bar goes although the
  // map still has an entry.
  const hasMoves = timetable.slots.some(({ id }) => moves.has(id));
  // Grouped once per change of the slots, so the day grids get the same arrays again when
  // something else causes the render.
  const byDay = useMemo(() => slotsByDay(slots), [slots]);
  // Worked out with the moves applied, so the notice already appears when a lesson is dragged to a
  // place the weekly view leaves out.
  const hidden = useMemo(() => hiddenPlaces(slots, settings), [slots, settings]);
  // An unsaved move or an open form belongs to the semester on screen, so the hold is requested
  // for both.
  usePeriodHold(hasMoves || draft !== null);

  /** Other changes would be made to a timetable that nobody else sees yet. */
  function afterMoves(act: () => void) {
    // Without moves the action runs at once. Otherwise it is dropped, not postponed: after saving,
    // the user has to start it again.
    if (!hasMoves) return act();
    void dialogService.fire({
      icon: 'warning',
      title: 'Simpan Perubahan',
      text: 'Anda memiliki perubahan posisi jadwal yang belum tersimpan. Silakan klik tombol "Simpan Jadwal" di pojok kanan bawah terlebih dahulu.',
    });
  }

  async function remove(id: number) {
    // Looks in the loaded slots, so deleteSlot gets the lesson as the server gave it. It may be
    // gone by now, and then there is nothing to ask about.
    const shown = timetable.slots.find(slot => slot.id === id);
    if (!shown) return;
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      title: 'Hapus Jadwal?',
      text: 'Jadwal yang dihapus tidak dapat dikembalikan.',
      danger: true,
      restsOn: [],
      confirmButtonText: 'Ya, Hapus!',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Any way of leaving the dialog other than confirming keeps the lesson.
    if (!isConfirmed) return;
    try {
      await deleteSlot(scope, shown);
      showBanner('success', 'Jadwal berhasil dihapus!');
    } catch (error) {
      showBanner('error', `Gagal menghapus: ${messageOf(error)}`);
    }
  }

  async function save() {
    setSaving(true);
    try {
      // Sends all moves in one call and returns how many of the moved lessons no longer exist.
      const missing = await saveMoves(scope, moves, settings);
      // Comes after the save has succeeded. When it fails, the moves stay on screen with the save
      // bar and can be corrected or sent again.
      onMoves(NO_MOVES);
      showBanner('success', 'Semua perubahan posisi jadwal berhasil disimpan!');
      // A deleted lesson does not stop the others from being saved, so this is added to the
      // success message as information.
      if (missing > 0) {
        void dialogService.fire({
          icon: 'info',
          title: 'Sebagian Jadwal Sudah Dihapus',
          text: `${missing} jadwal yang Anda pindahkan sudah dihapus pengguna lain.`,
        });
      }
    } catch (error) {
      console.error('Error saving jadwal:', error);
      // A clash is something the user can resolve, so its own message is shown in a dialog that
      // stays. Other errors get a general toast, with the details in the console.
      if (error instanceof Clash) void dialogService.fire('Jadwal Bentrok!', error.message, 'warning');
      else showBanner('error', 'Gagal menyimpan jadwal ke database.');
    }
    // Runs after success and failure alike, since the catch block does not throw again.
    setSaving(false);
  }

  return (
    <>
      <div className="grid grid-cols-2 gap-2 sm:flex sm:[&>div]:w-48">
        <CustomDropdown
          aria-label="Hari"
          value={hari}
          onChange={setHari}
          options={[{ value: ALL, label: 'Semua Hari' }, ...HARI_LIST]}
        />
        <CustomDropdown
          aria-label="Kelas"
          value={kelas}
          onChange={setKelas}
          options={[{ value: ALL, label: 'Semua Kelas' }, ...slotClasses]}
        />
        <Button icon={FileDown} onClick={() => onPrint(true)} className="ml-auto max-lg:hidden">
          Unduh PDF
        </Button>
      </div>
      {hidden.length > 0 && (
        <Notice tone="attention">
          Pelajaran pada {hidden.join(', ')} tidak tampil di jadwal mingguan dan cetakan. Sesuaikan hari aktif
          dan jumlah jam di Pengaturan Jadwal.
        </Notice>
      )}
      <SlotBoard
        slots={slots}
        onMove={next => onMoves(new Map([...moves, ...next]))}
        onOpenSlot={slot => afterMoves(() => setDraft(draftOf(slot)))}
        onOpenCell={place => afterMoves(() => setDraft(newDraft(place)))}
        onDelete={id => afterMoves(() => void remove(id))}
      >
        {kelas === ALL ? (
          days.map(day => (
            <LazyDaySection key={day} active={hari === ALL}>
              <DayClassesGrid
                hari={day}
                slots={byDay.get(day) ?? NO_SLOTS}
                moves={moves}
                classes={gridClasses}
                settings={settings}
              />
            </LazyDaySection>
          ))
        ) : (
          <ClassWeekGrid kelas={kelas} days={days} slots={slots} moves={moves} settings={settings} />
        )}
        {days.length === 0 && (
          <Card className="text-center text-muted">
            <CalendarCog className="mr-2 inline size-5" />
            Belum ada hari aktif. Pilih harinya di Pengaturan Jadwal.
          </Card>
        )}
      </SlotBoard>
      {hasMoves && (
        <ActionBar>
          <Button variant="primary" size="lg" icon={Save} wide busy={isSaving} onClick={save}>
            {isSaving ? 'Menyimpan...' : 'Simpan Jadwal'}
          </Button>
        </ActionBar>
      )}
      <SlotFormDialog
        draft={draft}
        onClose={() => setDraft(null)}
        scope={scope}
        timetable={timetable}
        onSaved={text => showBanner('success', text)}
      />
      <PdfExportDialog
        open={isPrinting}
        onClose={() => onPrint(false)}
        scope={scope}
        timetable={timetable}
        slots={slots}
        hari={hari === ALL ? null : hari}
        kelas={kelas === ALL ? null : kelas}
      />
    </>
  );
}
