/*
 * Draws the start page of the module: a banner with shortcuts, a row of figures, the list of
 * dimensions and a link to the academic report cards. It holds no state and loads nothing itself;
 * the figures come from the props and from the fixed list of dimensions. Banner buttons and tiles
 * name a tab through onOpen and leave the switch to the parent, while the link at the bottom
 * leaves the module through the router.
 */
import { ChevronRight, ClipboardCheck, FolderKanban, Printer } from 'lucide-react';
import { Link } from 'react-router';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { isUnread } from '@/ui/isUnread';
import { StatTile } from '@/ui/StatTile';
import type { P5Tab } from './P5Dashboard';
import type { P5Period, P5Project } from './rules/capaian';
import { P5_DIMENSIONS } from './rules/reference';
import type { Template } from './rules/templates';

interface OverviewTabProps {
  period: P5Period;
  /**
   * May be empty when there is no class to show. The tile uses || rather than ??, so that an empty
   * string becomes a dash as well.
   */
  kelas: string;
  /**
   * Passed with its load state and not as a bare array, because the first tile needs both: the
   * data for its figure, and isUnread to choose between the trouble text and the semester.
   */
  projects: Loadable<P5Project[]>;
  /**
   * Undefined while the classes have not been read, which the tile writes as a dash. A real 0
   * stays 0, since ?? replaces only null and undefined.
   */
  classCount: number | undefined;
  /**
   * Shown in capitals as the figure of the last tile, which leads to the page where the sheets are
   * printed.
   */
  template: Template;
  /**
   * Called with projek, input, rekap or cetak, never with overview, as that is the page being
   * shown.
   */
  onOpen: (tab: P5Tab) => void;
}

export function OverviewTab({ period, kelas, projects, classCount, template, onOpen }: OverviewTabProps) {
  // Undefined data gives a dash in the first tile, while a list that was read and is empty gives
  // 0.
  const { data } = projects;
  return (
    <>
      <header className="accent-gradient ruled relative overflow-hidden rounded-panel px-4 py-5 sm:px-6 sm:py-6">
        <p className="font-medium text-sm text-white/90">Kurikulum Merdeka • Kokurikuler</p>
        <h1 className="text-lg leading-snug">Raport P5 — Profil Pelajar Pancasila</h1>
        <p className="mt-1 max-w-3xl text-sm text-white/90 max-sm:hidden">
          Kelola projek kokurikuler, pemetaan dimensi karakter, input capaian peserta didik, dan cetak lembar
          raport P5 resmi dengan standar Kemendikbudristek & Kemenag.
        </p>
        <div className="mt-4 flex flex-wrap gap-2">
          <Button variant="light" icon={FolderKanban} onClick={() => onOpen('projek')}>
            Kelola Projek P5
          </Button>
          <Button variant="light" icon={ClipboardCheck} onClick={() => onOpen('input')}>
            Input Capaian Nilai
          </Button>
          <Button variant="light" icon={Printer} onClick={() => onOpen('cetak')}>
            Cetak Raport
          </Button>
        </div>
      </header>
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4 lg:gap-5">
        <StatTile
          label="Total Projek"
          value={<Figure value={data?.length ?? '—'} unit="Tema" />}
          change={isUnread(projects) ? 'Belum bisa dimuat' : `Semester ${period.semester}`}
          onClick={() => onOpen('projek')}
        />
        <StatTile
          label="Dimensi Karakter"
          value={<Figure value={P5_DIMENSIONS.length} unit="Dimensi" />}
          change="Standar BSKAP Merdeka"
          onClick={() => onOpen('input')}
        />
        <StatTile
          label="Kelas Aktif"
          value={<Figure value={kelas || '—'} unit="Rombel" />}
          change={`Total ${classCount ?? '—'} rombel`}
          onClick={() => onOpen('rekap')}
        />
        <StatTile
          label="Template Rapor"
          value={<Figure value={template.toUpperCase()} />}
          change="Format Resmi Cetak"
          onClick={() => onOpen('cetak')}
        />
      </div>
      <Card
        title="6 Dimensi Profil Pelajar Pancasila"
        note="Karakter dan kompetensi utuh yang diasah melalui seluruh tema projek kokurikuler."
        actions={<Badge className="max-sm:hidden">Skala Penilaian: BB • MB • BSH • SB</Badge>}
      >
        <ul className="grid gap-x-6 gap-y-4 sm:grid-cols-2 lg:grid-cols-3">
          {P5_DIMENSIONS.map(({ key, icon, title, description, colour }) => (
            <li key={key} className="flex gap-3">
              <span aria-hidden className={cx('w-1 shrink-0 rounded-full', colour)} />
              <span className="min-w-0">
                <span className="block font-semibold text-sm">
                  <span aria-hidden>{icon}</span> {title}
                </span>
                <span className="block text-muted text-sm">{description}</span>
              </span>
            </li>
          ))}
        </ul>
      </Card>
      <Link
        to="/eraport"
        className="flex items-center gap-4 rounded-card border border-line bg-card p-4 transition-colors hover:border-edge lg:p-5"
      >
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-x-2 font-semibold">
            Beralih ke E-Raport Akademik <Badge>Intrakurikuler</Badge>
          </span>
          <span className="block text-muted text-sm">
            Kelola penilaian mata pelajaran, bobot formatif/sumatif, absensi, catatan wali kelas, dan cetak
            rapor hasil belajar akademik.
          </span>
        </span>
        <ChevronRight className="size-5 shrink-0 text-faint" />
      </Link>
    </>
  );
}

/**
 * Text of more than six characters is set smaller on narrow screens so that it fits its tile:
 * KEMENAG has seven and shrinks, DINAS has five and does not. The value is turned into a string
 * first because a number has no length. Without a unit the second span stays empty.
 */
const Figure = ({ value, unit }: { value: number | string; unit?: string }) => (
  <>
    <span className={cx(String(value).length > 6 && 'max-sm:text-lg')}>{value}</span>{' '}
    <span className="font-normal text-muted text-sm tracking-normal">{unit}</span>
  </>
);
