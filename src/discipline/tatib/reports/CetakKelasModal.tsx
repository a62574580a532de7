/*
 * Shows a print preview of one class's discipline record and sends it to the printer or a
 * download. Choosing a class starts the recap query, and its entries are laid out either as one
 * table or as a letter for each student. If the recap is empty, further queries settle how
 * confidently the screen may say that nothing happened. Printing stays disabled until class,
 * letterhead and a recap with entries are all present without an error.
 */
import { useQuery } from '@tanstack/react-query';
import { Archive, Download, Printer, ShieldCheck, Users } from 'lucide-react';
import { useState } from 'react';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { PrintDesk } from '@/core/documents/PrintDesk';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { formatLongDate, spokenDay } from '@/core/lib/dates';
import { activePeriod } from '@/core/lib/period';
import { schoolPeriods } from '@/core/lib/schoolPeriods';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Combobox } from '@/ui/Combobox';
import { EmptyState } from '@/ui/EmptyState';
import { isUnread } from '@/ui/isUnread';
import { Panel } from '@/ui/Panel';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonCard } from '@/ui/Skeleton';
import { signedPoints } from '../../shared/points';
import { type ClassRecapEntry, classRecords, everyClass, fetchRekapKelas } from './classRecap';
import { PaperTable, ReportKop, ReportSignatures, ReportTitle } from './ReportParts';

/**
 * Names the element to print. The preview and the print call must use the same id, or the sheet
 * would not be found.
 */
const AREA = 'cetak-kelas-tatib';

const MODES = [
  { value: 'rekap', label: 'Rekap Tabel' },
  { value: 'individu', label: 'Rapor Individu' },
] as const;
/**
 * Resolves to 'rekap' | 'individu'. This relies on `as const` above, without which it would be
 * plain string.
 */
type Mode = (typeof MODES)[number]['value'];

interface CetakKelasModalProps {
  user: SessionUser;
  onClose: () => void;
}

/** A class on one sheet, or a letter to the parents of each student in it. */
export function CetakKelasModal({ user, onClose }: CetakKelasModalProps) {
  const { id_sekolah } = user;
  const [mode, setMode] = useState<Mode>('rekap');
  // Null means no class has been picked yet; the screen then shows a prompt and no recap is read.
  const [kelas, setKelas] = useState<string | null>(null);
  const classes = useQuery(everyClass(id_sekolah));
  const kop = useLetterhead(id_sekolah);
  const period = activePeriod(user);
  // The empty string only fills the parameter while no class is chosen; `enabled` keeps the query
  // from running with it.
  const recap = useQuery({ ...fetchRekapKelas(id_sekolah, period, kelas ?? ''), enabled: kelas !== null });
  // True only for a recap that has loaded with no entries. During loading the length is undefined,
  // which is not 0, so the query below waits.
  const isClean = recap.data?.entries.length === 0;
  // Needed only to word the empty state, so a class with entries never causes this second read.
  const { data: records } = useQuery({ ...classRecords(id_sekolah, period, kelas ?? ''), enabled: isClean });
  // One period with a `dibersihkan_pada` value is enough to make `isWhole` false. Until the
  // periods have loaded it is undefined, which must be kept apart from false.
  const periods = useQuery(schoolPeriods(id_sekolah));
  // Records of closed semesters may be gone: then an empty list praises nobody.
  const isWhole = periods.data?.every(({ dibersihkan_pada }) => !dibersihkan_pada);
  // Compares with false on purpose: while the periods are unknown, the paper makes no statement
  // about archived records.
  const scope = isWhole === false ? 'Catatan semester yang sudah diarsipkan tidak termasuk.' : '';
  // Letters with totals that a failed reading left too low must not reach the parents.
  const isReady = !!kelas && !!kop.data && !!recap.data?.entries.length && !recap.isError;

  // Prints what the preview currently shows, so the file name has to follow the same mode.
  // Whitespace becomes underscores: class "X IPA 1" gives Rekap_Tatib_Kelas_X_IPA_1.
  function print() {
    const name = mode === 'rekap' ? 'Rekap_Tatib_Kelas_' : 'Rapor_Tatib_Individu_';
    void hybridPrintElement(AREA, `${name}${kelas}`.replace(/\s+/g, '_'));
  }

  // The empty recap is worded in order of certainty. A class without members comes first; praise
  // requires `isWhole` to be true and `gap` to be exactly null; with a gap its text is shown;
  // otherwise the archive is mentioned. An answer still outstanding thus never leads to praise.
  // The `key` on the paper view makes React build it afresh when the mode changes, instead of
  // carrying state from table to letters.
  return (
    <Panel open onClose={onClose} size="full" title="Cetak Kelas">
      <PrintDesk
        first={
          <>
            <Combobox
              label="Pilih Kelas"
              placeholder="-- Pilih Kelas --"
              options={classes.data ?? []}
              value={kelas}
              onChange={setKelas}
              error={isUnread(classes) && 'Daftar kelas belum bisa dimuat.'}
            />
            <SegmentedControl wide label="Jenis cetakan" options={MODES} value={mode} onChange={setMode} />
          </>
        }
        action={`Download ${mode === 'rekap' ? 'Rekap Kelas' : 'Rapor Individu'}`}
        icon={Download}
        disabled={!isReady}
        onPrint={print}
      >
        {kelas ? (
          <AsyncView
            query={recap}
            loading={<SkeletonCard />}
            errorTitle="Gagal menarik data rekap"
            isEmpty={({ entries }) => entries.length === 0}
            empty={
              recap.data?.members.length === 0 ? (
                <EmptyState icon={Users} title={`Belum ada siswa di kelas ${kelas} pada semester ini.`} />
              ) : isWhole && records?.gap === null ? (
                <EmptyState icon={ShieldCheck} title={`Kelas ${kelas} bersih! Tidak ada pelanggaran.`} />
              ) : isWhole ? (
                <EmptyState
                  title={`Belum ada pelanggaran kelas ${kelas} yang tercatat.`}
                  text={records?.gap}
                />
              ) : (
                <EmptyState
                  icon={Archive}
                  title={`Tidak ada catatan kelas ${kelas} selain yang sudah diarsipkan.`}
                  text="Rekam tiap siswa, termasuk arsipnya, ada di Rapor Siswa."
                />
              )
            }
          >
            {({ entries }) =>
              kop.data ? (
                <PaperView key={mode} id={AREA}>
                  {mode === 'rekap' ? (
                    <RecapSheet kelas={kelas} entries={entries} scope={scope} kop={kop.data} user={user} />
                  ) : (
                    entries.map(entry => (
                      <Letter key={entry.nis} entry={entry} scope={scope} kop={kop.data} user={user} />
                    ))
                  )}
                </PaperView>
              ) : (
                <SkeletonCard />
              )
            }
          </AsyncView>
        ) : (
          <EmptyState icon={Printer} title="Pilih kelas untuk melihat pratinjau." />
        )}
      </PrintDesk>
    </Panel>
  );
}

interface PaperProps {
  /** What the totals leave out, if anything. */
  scope: string;
  /**
   * Always loaded by the time a sheet is drawn, because the modal shows a skeleton until then.
   */
  kop: MasterKopConfig;
  user: SessionUser;
}

/**
 * The order must match the cells built for each row below, since headings and cells are paired by
 * position alone.
 */
const RECAP_COLUMNS = [
  { title: 'No' },
  { title: 'NIS' },
  { title: 'Nama Siswa', align: 'left' },
  { title: 'Jml Telat' },
  { title: 'Pelanggaran' },
  { title: 'Total Poin' },
] as const;

/**
 * Puts the whole class on one sheet, one row per student in the order of `entries`, numbered from
 * 1. A total of 15 prints as "+15". The line on archived records appears only when `scope` is not
 * empty.
 */
function RecapSheet({
  kelas,
  entries,
  scope,
  kop,
  user,
}: PaperProps & { kelas: string; entries: readonly ClassRecapEntry[] }) {
  return (
    <Sheet>
      <ReportKop kop={kop} user={user} />
      <ReportTitle title="REKAP KEDISIPLINAN KELAS">
        <p>Kelas: {kelas}</p>
        <p className="text-[9pt]">Dicetak pada: {formatLongDate(new Date())}</p>
        {scope && <p className="text-[9pt]">{scope}</p>}
      </ReportTitle>
      <PaperTable
        columns={RECAP_COLUMNS}
        rows={entries.map((entry, index) => [
          index + 1,
          entry.nis,
          entry.nama,
          entry.totalTelat,
          entry.totalPelanggaran,
          `+${entry.totalPoin}`,
        ])}
      >
        <ReportSignatures kop={kop} user={user} signsAs="Wali Kelas / Tim Kedisiplinan" />
      </PaperTable>
    </Sheet>
  );
}

/**
 * Paired by position with the cells of each history item in the letter.
 */
const HISTORY_COLUMNS = [
  { title: 'No' },
  { title: 'Tanggal' },
  { title: 'Tipe' },
  { title: 'Detail Kasus', align: 'left' },
  { title: 'Poin' },
] as const;

/**
 * One sheet for one student, with the facts on top, the history below and a place for the parent
 * to sign. The total is printed without a sign, while each history item shows its points through
 * `signedPoints`. The scope line tells parents when archived records are not in the total.
 */
function Letter({ entry, scope, kop, user }: PaperProps & { entry: ClassRecapEntry }) {
  // Each label also serves as the React key of its table row, so no two may be alike.
  const facts = [
    ['Nama Lengkap', entry.nama.toUpperCase()],
    ['No. Induk (NIS)', entry.nis],
    ['Kelas', entry.kelas],
    ['Total Poin', `${entry.totalPoin} Poin`],
  ];
  return (
    <Sheet className="student-report-page">
      <ReportKop kop={kop} user={user} />
      <ReportTitle title="SURAT PEMBERITAHUAN">
        <p>Rapor Kedisiplinan Siswa</p>
        {scope && <p className="text-[9pt]">{scope}</p>}
      </ReportTitle>
      <table className="mb-[4mm] w-full border border-black/50 [&_td]:px-[3mm] [&_td]:py-[0.8mm]">
        <tbody>
          {facts.map(([label, value]) => (
            <tr key={label}>
              <td className="w-[42mm]">{label}</td>
              <td className="font-semibold">: {value}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <p className="mb-[3mm]">
        Berdasarkan catatan Tim Kedisiplinan Sekolah, siswa tersebut di atas memiliki riwayat pelanggaran tata
        tertib dan keterlambatan sebagai berikut:
      </p>
      <PaperTable
        columns={HISTORY_COLUMNS}
        rows={entry.riwayat.map((item, index) => [
          index + 1,
          spokenDay(item.tanggal),
          item.tipe,
          item.detail,
          signedPoints(item.poin),
        ])}
      >
        <ReportSignatures
          kop={kop}
          user={user}
          signsAs="Petugas Kedisiplinan"
          unnamed="Petugas Kedisiplinan"
          left={{ title: 'Mengetahui,\nOrang Tua / Wali Murid' }}
        />
      </PaperTable>
    </Sheet>
  );
}
