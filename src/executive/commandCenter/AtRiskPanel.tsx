/*
 * Draws the panel of at-risk students. The records it is given are grouped by class, and each
 * class becomes a Disclosure with its students inside. Two local states steer the view: the class
 * picked in the dropdown decides which groups are drawn, and a set of closed class names decides
 * which of them are folded. The figures in the header and the dropdown come from the full list, so
 * they stay the same when a class is picked. Nothing is loaded or saved here.
 */
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import type { DayRecord } from '@/core/lib/dayRoll';
import { Badge } from '@/ui/Badge';
import { Button, ButtonLink } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Disclosure } from '@/ui/Disclosure';
import { Person } from '@/ui/Person';
import { groupByClass } from './students';

/**
 * Shares one state with real class names, so its value must differ from each of them.
 */
const ALL = 'all';

/** Students who are missing today and whose marks are weak besides, class by class. */
export function AtRiskPanel({ students }: { students: readonly DayRecord[] }) {
  const groups = groupByClass(students);
  const [kelas, setKelas] = useState(ALL);
  // Holds the closed classes rather than the open ones, so a class that first appears after a
  // reload starts open without being added anywhere.
  const [closed, setClosed] = useState<ReadonlySet<string>>(new Set());
  // Looks at all groups, also those the dropdown hides, because the button acts on all of them
  // too. With groups 7A and 7B and only 7A closed this is false: the button reads "Buka Semua" and
  // a tap empties the set. If both are open, a tap puts both names in.
  const areAllOpen = groups.every(group => !closed.has(group.kelas));
  // Filtering leaves the closed set alone, so a class folded before is still folded when it comes
  // back into view.
  const shown = groups.filter(group => kelas === ALL || group.kelas === kelas);

  const toggle = (name: string, open: boolean) => {
    // React compares state by identity: changing the old set in place and passing it back would
    // draw nothing new, so each toggle works on a copy.
    const next = new Set(closed);
    if (open) next.delete(name);
    else next.add(name);
    setClosed(next);
  };

  return (
    <section className="overflow-hidden rounded-card border border-trouble-line bg-card">
      <header className="flex flex-wrap items-end justify-between gap-3 bg-trouble-soft px-4 py-4 lg:px-5">
        <div className="min-w-0 flex-1 basis-72">
          <p className="mb-1.5 flex flex-wrap gap-2">
            <Badge tone="trouble" icon={TriangleAlert}>
              AI Early Warning
            </Badge>
            <Badge>{groups.length} Rombel Terdeteksi</Badge>
          </p>
          <h2 className="text-base text-trouble">RISIKO TINGGI: Potensi Putus Sekolah / Tinggal Kelas</h2>
          <p className="text-sm">
            Mendeteksi <b>{students.length} siswa</b> yang mangkir (Alpha) hari ini DAN memiliki catatan
            riwayat nilai di bawah KKM.
          </p>
        </div>
        <div className="flex flex-wrap gap-2 max-sm:w-full">
          <CustomDropdown
            aria-label="Kelas"
            className="w-52 max-sm:flex-1 max-sm:basis-28"
            value={kelas}
            onChange={setKelas}
            options={[
              { value: ALL, label: `Semua Kelas (${students.length} Siswa)` },
              ...groups.map(group => ({
                value: group.kelas,
                label: `Kelas ${group.kelas} (${group.siswaList.length} Siswa)`,
              })),
            ]}
          />
          <Button onClick={() => setClosed(new Set(areAllOpen ? groups.map(group => group.kelas) : []))}>
            {areAllOpen ? 'Tutup Semua' : 'Buka Semua'}
          </Button>
        </div>
      </header>
      <div className="grid items-start gap-3 p-3 lg:grid-cols-2 lg:p-4">
        {shown.map(group => (
          <Disclosure
            key={group.kelas}
            title={`Kelas ${group.kelas}`}
            note={`${group.siswaList.length} Siswa Memerlukan Perhatian`}
            open={!closed.has(group.kelas)}
            onToggle={open => toggle(group.kelas, open)}
          >
            <ul className="-my-1 divide-y divide-line">
              {group.siswaList.map(({ nis, nama, mapel }, index) => (
                <li key={nis} className="py-1.5">
                  <Person
                    lead={index + 1}
                    name={nama}
                    note={`NIS: ${nis} · Tercatat Alpha Hari Ini`}
                    side={
                      <ButtonLink to="/bk" size="sm" aria-label={`Tindak Lanjut (BK): ${nama}`}>
                        <span>
                          <span className="max-sm:hidden">Tindak Lanjut (</span>BK
                          <span className="max-sm:hidden">)</span>
                        </span>
                      </ButtonLink>
                    }
                  >
                    {mapel.length > 0 && (
                      <span className="text-muted text-xs">Mapel: {mapel.join(', ')}</span>
                    )}
                  </Person>
                </li>
              ))}
            </ul>
          </Disclosure>
        ))}
      </div>
    </section>
  );
}
