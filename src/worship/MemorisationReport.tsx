/*
 * Shows the recitations of a school as three figures and a list of the newest entries, narrowed by
 * class and kind. Both choices go into a single query, so figures and list describe the same
 * selection, and the same filter travels with the report frame into the Excel and PDF outputs.
 * Changing a dropdown therefore changes all of them together.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dayKey, parseDay } from '@/core/lib/dates';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Figures } from '@/ui/Figures';
import { Person } from '@/ui/Person';
import { ALL_CLASSES, ALL_KINDS } from './prayerRecap';
import { memorisationSummary } from './queries';
import { ClassFilter, NOTHING, Outputs } from './ReportParts';
import { exportMemorisationWorkbook, printMemorisationReport, type ReportFrame } from './reports';
import { MEMORISATION_KINDS } from './shared/words';

/**
 * Day and short month without the year, for the list of newest entries. A stored date that
 * `dayKey` doesn't accept is printed as it is and never reaches this formatter.
 */
const shortDay = new Intl.DateTimeFormat('id', { day: 'numeric', month: 'short' });

export function MemorisationReport({ frame, classes }: { frame: ReportFrame; classes: readonly string[] }) {
  // Starts with the entry for all classes, as `jenis` does with the one for all kinds, so the
  // first query is the widest.
  const [kelas, setKelas] = useState(ALL_CLASSES);
  const [jenis, setJenis] = useState(ALL_KINDS);
  const filter = { kelas, jenis };
  const summary = useQuery(memorisationSummary(frame.user.id_sekolah, filter));
  // Both stay undefined until the summary is there, and the figures then show '-' and not a
  // misleading 0. The third figure is derived: 40 recitations with 31 'Lancar' leave 9 to be
  // repeated, so every grade other than 'Lancar' counts as one to repeat.
  const { total, lancar } = summary.data ?? {};
  const report = { ...frame, filter };
  return (
    <>
      <Card
        title="Data Setoran"
        actions={
          <Outputs
            onExcel={() => exportMemorisationWorkbook(report)}
            onPdf={() => printMemorisationReport(report)}
          />
        }
      >
        <div className="grid gap-3 sm:grid-cols-2">
          <ClassFilter classes={classes} value={kelas} onChange={setKelas} />
          <CustomDropdown
            aria-label="Jenis"
            placeholder="Jenis"
            options={[ALL_KINDS, ...MEMORISATION_KINDS]}
            value={jenis}
            onChange={setJenis}
          />
        </div>
      </Card>
      <Figures
        label="Ringkasan setoran"
        loading={summary.isLoading}
        figures={[
          { key: 'total', label: 'Total Setoran', value: total ?? '-' },
          { key: 'lancar', label: 'Lancar', value: lancar ?? '-' },
          {
            key: 'ulang',
            label: 'Perlu Diulang',
            value: total !== undefined && lancar !== undefined ? total - lancar : '-',
          },
        ]}
      />
      <Card flush title="Preview Data Terakhir">
        <AsyncView
          query={{ ...summary, data: summary.data?.newest }}
          errorTitle="Setoran belum bisa dimuat"
          empty={NOTHING}
        >
          {rows => (
            <ul className="divide-y divide-line border-line border-t">
              {rows.map(row => (
                <li key={row.id}>
                  <Person
                    name={row.nama_siswa ?? '-'}
                    note={`${dayKey(row.tanggal) ? shortDay.format(parseDay(row.tanggal)) : row.tanggal} · ${row.kelas} · ${row.surah}`}
                    side={<Badge tone={row.nilai === 'Lancar' ? 'accent' : 'attention'}>{row.nilai}</Badge>}
                    className="px-4 py-2.5 lg:px-5"
                  />
                </li>
              ))}
            </ul>
          )}
        </AsyncView>
      </Card>
    </>
  );
}
