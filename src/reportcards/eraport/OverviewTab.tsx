/*
 * Lays out the landing tab: a way to the student list, three figures about the class, a link to
 * the P5 reports and, for roles that may do so, the closing of the semester. The figures come from
 * the stats query on the shared eraport object and are formatted by a table of card definitions.
 * The tab opens nothing itself; it passes a dialog value upwards or asks the parent to switch
 * tabs.
 */
import { Archive, ChevronRight, ClipboardList, Sprout } from 'lucide-react';
import { Link } from 'react-router';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Notice } from '@/ui/Notice';
import { showNumber } from '@/ui/numbers';
import { StatTile } from '@/ui/StatTile';
import { canCloseSemester } from '../rules/access';
import type { EraportStats } from '../rules/classStats';
import type { KpiType, OpenDialog } from './EraportDialogs';
import type { Eraport } from './useEraport';

/**
 * Describes one tile. Its type doubles as the React key and as the payload of the KPI dialog, so
 * it must be unique among the cards.
 */
interface KpiCard {
  type: KpiType;
  label: string;
  /**
   * Called only once statistics exist; until then the tile shows a dash of its own, so this
   * function need not handle missing stats.
   */
  figure: (stats: EraportStats) => string;
  note: string;
  link: string;
}

/**
 * The order here is the order on screen, and the grid is laid out for three columns.
 */
const CARDS: readonly KpiCard[] = [
  {
    type: 'siswa',
    label: 'Total Siswa',
    // Zero is a real answer here and is shown as "0", unlike the average below.
    figure: ({ totalSiswa }) => String(totalSiswa),
    note: 'Sinkronisasi Aktif',
    link: 'Lihat Nama',
  },
  {
    type: 'mapel',
    label: 'Rata-rata Kelas',
    // An average of 0 is turned into null before formatting, so a class without grades shows a
    // dash and not a zero. An average such as 81.5 goes to showNumber unchanged.
    figure: ({ rataRata }) => showNumber(rataRata || null) || '-',
    note: 'Estimasi nilai akhir rapor',
    link: 'Rincian Mapel',
  },
  {
    type: 'atensi',
    label: 'Atensi Khusus',
    // Null and zero differ: null gives '-', because there is no count, while 0 gives "0 Siswa" and
    // 3 gives "3 Siswa".
    figure: ({ perhatian }) => (perhatian === null ? '-' : `${perhatian} Siswa`),
    note: 'Perlu tindak lanjut BK / Wali Kelas',
    link: 'Lihat Alasan',
  },
];

/**
 * Showing the students is a callback of its own because it changes the tab, whereas everything
 * else here that reports to the parent opens a dialog.
 */
interface OverviewTabProps {
  eraport: Eraport;
  onOpen: (dialog: OpenDialog) => void;
  onShowStudents: () => void;
}

/**
 * A failed statistics query adds a notice with a retry but does not remove the tiles, which still
 * show earlier data if the query holds some. A purged period replaces only the tiles; the P5 link
 * and the closing card stay, the latter depending on the role alone.
 */
export function OverviewTab({ eraport, onOpen, onShowStudents }: OverviewTabProps) {
  const { stats, user } = eraport;
  return (
    <>
      <header className="accent-gradient ruled relative overflow-hidden rounded-panel px-4 py-4 sm:px-6 sm:py-6">
        <p className="font-medium text-sm text-white/90">Pusat Penilaian Akademik</p>
        <h1 className="text-lg leading-snug">Manajemen Nilai & Evaluasi Belajar.</h1>
        <p className="mt-1 max-w-3xl text-sm text-white/90 max-sm:hidden">
          Platform terpadu untuk penginputan, rekapitulasi, dan pencetakan rapor siswa. Didesain khusus untuk
          efisiensi wali kelas dan guru dalam kurikulum merdeka maupun 2013.
        </p>
        <Button icon={ClipboardList} onClick={onShowStudents} className="mt-3 max-sm:w-full">
          Data Siswa & Rapor
        </Button>
      </header>
      {stats.isError && (
        <Notice
          tone="trouble"
          title="Statistik kelas belum bisa dimuat"
          action={
            <Button size="sm" busy={stats.isFetching} onClick={() => stats.refetch()}>
              Coba lagi
            </Button>
          }
        />
      )}
      {eraport.isPurged ? (
        <Card>
          <PeriodPurgedNotice />
        </Card>
      ) : (
        <div className="grid gap-3 sm:grid-cols-3 lg:gap-5">
          {CARDS.map(({ type, label, figure, note, link }) => (
            <StatTile
              key={type}
              label={label}
              value={stats.data ? figure(stats.data) : '—'}
              loading={stats.isLoading}
              change={
                <>
                  {note} · <span className="whitespace-nowrap font-medium text-accent-strong">{link}</span>
                </>
              }
              onClick={() => onOpen({ name: 'kpi', type })}
            />
          ))}
        </div>
      )}
      <Link
        to="/p5"
        className="flex items-center gap-4 rounded-card border border-line bg-card p-4 transition-colors hover:border-edge lg:p-5"
      >
        <span className="grid size-11 shrink-0 place-items-center rounded-xl bg-accent-soft text-accent">
          <Sprout className="size-6" strokeWidth={1.75} />
        </span>
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-x-2 font-semibold">
            Raport P5 — Profil Pelajar Pancasila <Badge tone="accent">Kurikulum Merdeka</Badge>
          </span>
          <span className="block text-muted text-sm">
            Input capaian 6 dimensi karakter, rekap kelas, dan cetak lembar raport P5 resmi
          </span>
        </span>
        <ChevronRight className="size-5 shrink-0 text-faint" />
      </Link>
      {canCloseSemester(user.role) && (
        <Card
          title={
            <span className="flex flex-wrap items-center gap-x-2">
              Bundling Rapor & Tutup Semester <Badge>Arsip Permanen & Estafet Wali</Badge>
            </span>
          }
          note="Bundel nilai akhir, kehadiran, radar belum KKM & pesan estafet Wali Kelas ke arsip permanen siswa + opsi bersih data harian untuk meringankan beban database"
        >
          <Button icon={Archive} onClick={() => onOpen({ name: 'tutup' })}>
            Bundling Rapor & Tutup Semester
          </Button>
        </Card>
      )}
    </>
  );
}
