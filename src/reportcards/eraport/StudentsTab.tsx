/*
 * Shows the students of the chosen class with their readiness, and starts the work on their report
 * cards: recap, printing, transcript, mass sync and ledger. Which view appears depends on the
 * scope: a class picker without a class, an archive for a purged period, otherwise the live list.
 * In the live list a search narrows the rows, and those same rows decide the bulk print lock and
 * what is printed. Dialogs are opened through the parent; only the ledger preview is held here,
 * because its data is loaded by a hook of this tab.
 */
import {
  BookOpenCheck,
  ClipboardPen,
  FileSpreadsheet,
  Lock,
  Printer,
  RefreshCw,
  TrendingUp,
  TriangleAlert,
} from 'lucide-react';
import { Suspense, useDeferredValue, useState } from 'react';
import { screen } from '@/core/app/screen';
import { ArchivedClass } from '@/grades/shared/ArchivedClass';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { PageHeader } from '@/ui/PageHeader';
import { Person } from '@/ui/Person';
import { type RowAction, RowActions } from '@/ui/RowActions';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { SearchField } from '@/ui/SearchField';
import { Table } from '@/ui/Table';
import { useIsPhone } from '@/ui/useMediaQuery';
import type { ListedStudent } from '../rules/classStats';
import { type BulkPrintLock, bulkPrintLock } from '../rules/readiness';
import { ClassPicker } from './ClassPicker';
import type { OpenDialog } from './EraportDialogs';
import { explainMissingWeights, mayPrintAll } from './printGuard';
import { ReadinessBadges, ReadinessSummary } from './Readiness';
import { useLeger, useRecapSync } from './useClassWork';
import type { Eraport } from './useEraport';

/**
 * Rendered only once ledger data exists, so its code is not needed for merely viewing the list.
 */
const EraportLegerPreviewModal = screen(
  () => import('../leger/EraportLegerPreviewModal'),
  'EraportLegerPreviewModal',
);

interface StudentsTabProps {
  eraport: Eraport;
  onOpen: (dialog: OpenDialog) => void;
}

/**
 * Chooses the view and holds no state. The hooks for sync and ledger sit in ClassList, so they run
 * only for a class whose period is live. Its key covers class, year, semester and curriculum;
 * changing one of them remounts the list, which also clears the search text.
 */
export function StudentsTab(props: StudentsTabProps) {
  const { isPurged, scope } = props.eraport;
  const { kelas, idSekolah, tahunAjaran, semester, kurikulum } = scope;
  // Comes before the purge check, so a class has to be picked even to look at an archived period.
  if (!kelas) return <ClassPicker eraport={props.eraport} />;
  // A ledger that is still being made belongs to the choice it was asked under.
  if (!isPurged) return <ClassList key={[kelas, tahunAjaran, semester, kurikulum].join()} {...props} />;
  // With the period purged, the transcript is the only action offered; recap and printing belong
  // to the live list.
  return (
    <ArchivedClass
      idSekolah={idSekolah}
      period={{ tahun_ajaran: tahunAjaran, semester }}
      kelas={kelas}
      actions={student => (
        <Button
          variant="ghost"
          size="sm"
          icon={TrendingUp}
          onClick={() => props.onOpen({ name: 'transkrip', student })}
        >
          Transkrip
        </Button>
      )}
    />
  );
}

/**
 * Joins the student list, the audit and the school config, three queries that may arrive at
 * different times. Each part copes with its own missing data, so the list can be shown before the
 * audit is there.
 */
function ClassList({ eraport, onOpen }: StudentsTabProps) {
  const { scope, students, audit, canManage, config } = eraport;
  const { kelas, kurikulum } = scope;
  const isPhone = useIsPhone();
  const [search, setSearch] = useState('');
  const sync = useRecapSync(eraport);
  const leger = useLeger(eraport);

  // The field shows each keystroke at once while the filtering may lag a little behind, so typing
  // stays smooth with a long table. This is why SearchField needs no delay of its own.
  const wanted = useDeferredValue(search);
  const all = students.data ?? [];
  // Names match regardless of case, the nis as typed. "an" finds "Andi" and "Rian", "102" finds
  // nis "21025", and an empty search keeps everyone.
  const listed = all.filter(
    ({ nama, nis }) => nama.toLowerCase().includes(wanted.toLowerCase()) || nis.includes(wanted),
  );
  // Judged on the filtered rows, not on the whole class. If 30 students are narrowed to 4, only
  // those 4 can lock the print, and only they are printed. Until the audit has loaded, undefined
  // is passed.
  const lock = bulkPrintLock(listed, audit.data);

  // The checks run in a fixed order: weights first, as no report can be printed without them, then
  // the bulk lock, then whether there is anyone to print.
  async function requestPrint(chosen: readonly ListedStudent[], isWholeList: boolean) {
    // True both when the school has no weights and when the config has not been loaded. The user
    // gets an explanation, and only a positive answer goes on to the weights dialog. Printing is
    // not resumed afterwards and has to be requested again.
    if (!config.data?.bobot) {
      if (await explainMissingWeights(canManage)) onOpen({ name: 'bobot' });
      return;
    }
    // A single student skips this guard, so one report can be printed while the class as a whole
    // is still locked.
    if (isWholeList && !(await mayPrintAll(kelas, lock))) return;
    // The list can be empty here: the button is disabled only for an empty class, not for a search
    // without matches.
    if (chosen.length > 0) onOpen({ name: 'cetak', students: chosen });
  }

  // Shared by the button column on wide screens and the card actions on phones, so both offer the
  // same things. The label is the React key in the table, so labels must differ within a row.
  const actionsFor = (student: ListedStudent): RowAction[] => [
    { label: 'Rekap', icon: ClipboardPen, onClick: () => onOpen({ name: 'rekap', student }) },
    { label: 'Cetak', icon: Printer, onClick: () => void requestPrint([student], false) },
    {
      label: isPhone ? 'Tren' : 'Transkrip',
      icon: TrendingUp,
      onClick: () => onOpen({ name: 'transkrip', student }),
    },
  ];
  // One element with two possible places: the page header on wide screens, the action bar on
  // phones. The isPhone checks exclude each other, so it appears once.
  const printAll = (
    <BulkPrintButton
      lock={lock}
      disabled={all.length === 0}
      onClick={() => void requestPrint(listed, true)}
    />
  );

  // AsyncView is told that the data is never empty, because the inner check on listed covers an
  // empty class and a search without matches with one message. The ledger button wraps its call in
  // an arrow so that the click event is not taken for an argument, whereas the preview passes
  // openLegerPreview directly to reload under another scope.
  return (
    <>
      <PageHeader
        title={`Data Siswa Kelas ${kelas}`}
        note={!isPhone && 'Kelola input nilai dan cetak dokumen rapor per siswa.'}
        actions={!isPhone && printAll}
      />
      <ScrollStrip label="Pekerjaan kelas">
        {kurikulum === 'MERDEKA' && (
          <Button
            icon={BookOpenCheck}
            title={
              canManage
                ? 'Atur Bank CP/TP Kurikulum Merdeka'
                : `Atur TP Kurikulum Merdeka khusus kelas ${kelas}`
            }
            onClick={() => onOpen({ name: 'tp' })}
          >
            CP / TP Kelas
          </Button>
        )}
        <Button
          icon={RefreshCw}
          busy={sync.isSyncing}
          disabled={all.length === 0}
          title="Tarik otomatis absensi S/I/A, hitung rata-rata berbobot, dan opsional terapkan keputusan naik kelas untuk seluruh kelas"
          onClick={sync.syncRekapMassal}
        >
          {sync.isSyncing ? 'Menyinkronkan...' : 'Sync Rekap Massal'}
        </Button>
        <Button
          icon={FileSpreadsheet}
          busy={leger.isLoading}
          disabled={all.length === 0}
          onClick={() => leger.openLegerPreview()}
        >
          {leger.isLoading ? 'Memuat Preview...' : 'Preview & Export Leger'}
        </Button>
      </ScrollStrip>
      <ReadinessSummary eraport={eraport} />
      <div className="flex items-center gap-3 max-sm:sticky max-sm:-top-4 max-sm:z-sticky max-sm:-mx-4 max-sm:bg-page max-sm:px-4 max-sm:py-2">
        <SearchField
          value={search}
          onChange={setSearch}
          delay={0}
          placeholder="Cari berdasarkan Nama atau NIS..."
          className="min-w-0 flex-1 sm:max-w-96"
        />
        <p className="ml-auto text-muted text-sm tabular-nums max-sm:hidden">Total Siswa: {listed.length}</p>
      </div>
      <Card flush>
        <AsyncView query={students} isEmpty={() => false} errorTitle="Daftar siswa belum bisa dimuat">
          {() =>
            listed.length === 0 ? (
              <EmptyState title="Tidak ada siswa yang ditemukan." />
            ) : (
              <Table
                label={`Siswa kelas ${kelas}`}
                rows={listed}
                rowKey={({ nis }) => nis}
                columns={[
                  { key: 'no', title: 'No', phone: 'hide', width: 56, cell: (_, index) => index + 1 },
                  { key: 'nis', title: 'NIS / NISN', phone: 'hide', cell: ({ nis }) => nis },
                  {
                    key: 'nama',
                    title: 'Nama Lengkap',
                    phone: 'title',
                    // On phones the nis column is hidden, so the number moves under the name
                    // together with the class.
                    cell: ({ nama, nis }) => (
                      <Person name={nama} note={isPhone && `NIS: ${nis} • Kelas ${kelas}`} />
                    ),
                  },
                  {
                    key: 'status',
                    title: 'Status',
                    phone: 'side',
                    // The whole audit query is passed on, so each row can show its own placeholder
                    // or dash while the names are already readable.
                    cell: ({ nis }) => <ReadinessBadges nis={nis} audit={audit} isNarrow={isPhone} />,
                  },
                  {
                    key: 'aksi',
                    title: 'Aksi Dokumen',
                    phone: 'hide',
                    className: 'text-right',
                    cell: student => (
                      <span className="inline-flex">
                        {actionsFor(student).map(({ label, icon, onClick }) => (
                          <Button key={label} variant="ghost" size="sm" icon={icon} onClick={onClick}>
                            {label}
                          </Button>
                        ))}
                      </span>
                    ),
                  },
                ]}
                card={student => (
                  <RowActions labelled actions={actionsFor(student)} className="-mx-4 relative mt-3 -mb-3" />
                )}
              />
            )
          }
        </AsyncView>
      </Card>
      {isPhone && <ActionBar>{printAll}</ActionBar>}
      {leger.data && (
        <Suspense>
          <EraportLegerPreviewModal
            isOpen
            onClose={leger.close}
            data={leger.data}
            kelas={kelas}
            namaSekolah={config.data?.kop.namaSekolah || eraport.user.nama_sekolah}
            semester={scope.semester}
            tahunAjaran={scope.tahunAjaran}
            kurikulum={kurikulum}
            scope={leger.report}
            bobotConfig={scope.bobotConfig}
            isLoadingScope={leger.isLoading}
            onScopeChange={leger.openLegerPreview}
          />
        </Suspense>
      )}
    </>
  );
}

/**
 * The disabled flag is separate from the lock: it is set only when the class has no students, and
 * then the button cannot be pressed at all.
 */
interface BulkPrintButtonProps {
  lock: BulkPrintLock;
  disabled: boolean;
  onClick: () => void;
}

/** A locked print can still be pressed: it then says what is missing. */
function BulkPrintButton({ lock, disabled, onClick }: BulkPrintButtonProps) {
  // Two different grades of trouble: incomplete students go with the lock, while low grades are
  // merely counted and shown.
  const { isLocked, incompleteStudents, belowKkmStudents } = lock;
  const below = belowKkmStudents.length;
  // The click handler is the same as in the open state; requestPrint consults the lock again and
  // decides there what happens.
  if (isLocked)
    return (
      <Button
        icon={Lock}
        wide
        disabled={disabled}
        title={`Cetak massal dikunci: ${incompleteStudents.length} siswa belum lengkap nilai mapelnya`}
        onClick={onClick}
      >
        Cetak Massal (Terkunci)
      </Button>
    );
  // Grades below the KKM do not change the button into the locked one. With 2 such students the
  // tooltip says so and a "2 < KKM" badge appears; with 0 the badge is left out.
  return (
    <Button
      variant="primary"
      icon={Printer}
      wide
      disabled={disabled}
      title={
        below > 0
          ? `Lengkap, tetapi ${below} siswa masih memiliki nilai di bawah KKM`
          : 'Cetak seluruh rapor kelas'
      }
      onClick={onClick}
    >
      Cetak Massal Rapor
      {below > 0 && (
        <Badge tone="attention" icon={TriangleAlert}>
          {below} &lt; KKM
        </Badge>
      )}
    </Button>
  );
}
