/*
 * Shows today's absent students in a panel and narrows them by class and by a search for name or
 * NIS. Both filters work on the rows already fetched, so typing asks the server for nothing. The
 * complete list supplies the total and the choice of classes, while a filtered copy takes the
 * place of the data in the query given to AsyncView.
 */
import { useState } from 'react';
import { ATTENDANCE_TONES } from '@/core/lib/attendance';
import { sortedClasses } from '@/core/lib/classNames';
import { plain } from '@/core/lib/text';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge, type Tone } from '@/ui/Badge';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { SearchField } from '@/ui/SearchField';
import type { AbsentStudent } from './presence';

/**
 * Stands for no filter by class, and is compared with the class names themselves.
 */
const ALL = 'Semua';
/** Stored words may be others than the screens' own. */
const TONES: Partial<Record<string, Tone>> = ATTENDANCE_TONES;

/**
 * The caller owns both the open state and the query. Before the data is there the total shows an
 * ellipsis and the dropdown offers only the entry for all classes.
 */
interface SiswaAbsenModalProps {
  isOpen: boolean;
  onClose: () => void;
  query: Loadable<AbsentStudent[]>;
}

/** Who was in none of today's lessons. */
export function SiswaAbsenModal({ isOpen, onClose, query }: SiswaAbsenModalProps) {
  // Both filters live as long as this component, not the panel: where it stays mounted while
  // closed, they are still set at the next opening.
  const [kelas, setKelas] = useState(ALL);
  const [search, setSearch] = useState('');
  // Taken from all rows, not the shown ones: after choosing X-1 one can still switch straight to
  // X-2.
  const classes = sortedClasses((query.data ?? []).map(student => student.kelas));
  const wanted = plain(search);
  // Both conditions must hold. The line break keeps a search from matching across the end of the
  // name and the start of the NIS: "Adi1" with "23" isn't found by "123". A missing NIS adds
  // nothing, where it would otherwise be searchable as "null".
  const isShown = (student: AbsentStudent) =>
    (kelas === ALL || student.kelas === kelas) &&
    `${student.nama}\n${student.nis ?? ''}`.toLowerCase().includes(wanted);
  // Filtering leaves undefined data undefined, so a list still loading isn't taken for an empty
  // one. A student without a NIS is keyed by name.
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      flush
      title="Data Siswa Tidak Hadir"
      note={
        <>
          Total: <b className="text-ink">{query.data?.length ?? '…'} Siswa</b> mangkir / sakit / izin hari
          ini.
        </>
      }
    >
      <div className="sticky top-0 z-sticky grid gap-2 sm:grid-cols-[1fr_11rem] border-line border-b bg-card px-4 pt-1 pb-3 sm:px-6">
        <SearchField value={search} onChange={setSearch} placeholder="Cari nama atau NIS..." />
        <CustomDropdown
          aria-label="Kelas"
          value={kelas}
          onChange={setKelas}
          options={[
            { value: ALL, label: 'Semua Kelas' },
            ...classes.map(name => ({ value: name, label: `Kelas ${name}` })),
          ]}
        />
      </div>
      {/* As high as most lists, so that a search doesn't make the panel jump. */}
      <div className="min-h-80">
        <AsyncView
          query={{ ...query, data: query.data?.filter(isShown) }}
          errorTitle="Daftar siswa belum bisa dimuat"
          empty={<EmptyState title="Tidak Ada Data" text="Tidak ditemukan siswa dengan kriteria tersebut." />}
        >
          {shown => (
            <ul className="divide-y divide-line">
              {shown.map(student => (
                <li key={student.nis ?? student.nama} className="flex items-center gap-3 px-4 py-2.5 sm:px-6">
                  <div className="min-w-0 flex-1">
                    <p className="font-medium">{student.nama}</p>
                    <p className="text-muted text-xs">
                      NIS: {student.nis || '-'} • Kelas {student.kelas}
                    </p>
                  </div>
                  <Badge tone={TONES[student.status]}>{student.status}</Badge>
                </li>
              ))}
            </ul>
          )}
        </AsyncView>
      </div>
    </Panel>
  );
}
