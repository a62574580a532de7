/*
 * Lists the students in the radar data in a large panel, with search, class and category filters,
 * and unfolds a student's marks on a click. The parent loads the list and controls whether the
 * panel is open; the filter and the set of unfolded students live here. The list flows through
 * filterRadar into the virtual list, while the counts beside the filters come from the whole list.
 * ScoreDetail draws the unfolded part and looks up the pass mark for each subject.
 */
import { ChevronDown } from 'lucide-react';
import { useMemo, useState } from 'react';
import { sortedClasses } from '@/core/lib/classNames';
import type { KkmMap } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { Person } from '@/ui/Person';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { VirtualList } from '@/ui/VirtualList';
import { filterRadar, isInCategory, type RadarFilter, type RadarSiswa, splitRadarScores } from './students';

interface StudentsBelowKkmProps {
  open: boolean;
  /**
   * Kept whole rather than as a bare list, because AsyncView needs the state of the query as well
   * as its data.
   */
  radar: Loadable<RadarSiswa[]>;
  kkmMap: KkmMap;
  onClose: () => void;
}

/**
 * Stands for no restriction, both for the class and for the category. The category options below
 * spell out the same 'all', so the two must stay equal.
 */
const ALL = 'all';
/**
 * One shared array, since a new [] at each render would count as a changed dependency and run both
 * memos again for as long as there is no data.
 */
const NONE: readonly RadarSiswa[] = [];

/** Every student with marks below the pass mark, or with none where one belongs. Filters outlast the closing. */
export function StudentsBelowKkm({ open, radar, kkmMap, onClose }: StudentsBelowKkmProps) {
  const radarList = radar.data ?? NONE;
  // This state lasts only while the component stays mounted, so the parent has to close the panel
  // through open and not by removing it.
  const [filter, setFilter] = useState<RadarFilter>({ text: '', kelas: ALL, category: ALL });
  // Holds each student's nis and not a row number, so the right rows stay unfolded when a filter
  // shifts the list or the virtual list drops a row and draws it again.
  const [opened, setOpened] = useState<ReadonlySet<string>>(new Set());
  // Merges one field into the newest state. With the updater form, two changes made before the
  // next render both survive, and changing the class leaves the search text alone.
  const change = (part: Partial<RadarFilter>) => setFilter(before => ({ ...before, ...part }));
  // Handed to AsyncView in place of the loaded data, but only once there is data. Otherwise the
  // empty array used while loading would pass for a search without results.
  const shown = useMemo(() => filterRadar(radarList, filter), [radarList, filter]);
  // Taken from radarList and not from shown, so the numbers in the options tell how many students
  // there are in all and don't shrink as filters are set.
  const counts = useMemo(() => {
    const perClass = new Map<string, number>();
    // Students of X-1, X-2 and X-1 give 2 for X-1 and 1 for X-2. The keys of this map are also the
    // class options, so a class without a listed student can't be chosen.
    for (const { kelas } of radarList) perClass.set(kelas, (perClass.get(kelas) ?? 0) + 1);
    const count = (category: RadarFilter['category']) =>
      radarList.filter(student => isInCategory(student, category)).length;
    return { perClass, kosong: count('kosong'), remedial: count('remedial') };
  }, [radarList]);

  // Works on a copy, because React skips the render when it is given the same Set again.
  const toggle = (nis: string) => {
    const next = new Set(opened);
    // Set.delete returns true if the nis was there, so one call both folds the row and tells
    // whether it was unfolded; only when it returns false is the nis added.
    if (!next.delete(nis)) next.add(nis);
    setOpened(next);
  };

  return (
    <Panel
      open={open}
      onClose={onClose}
      title="Detail Siswa di Bawah KKM"
      note="Daftar siswa yang memerlukan pendampingan nilai dan program remedial"
      size="lg"
      closesByButton
      flush
      footer={
        <>
          <p className="mr-auto self-center text-muted text-sm">
            Menampilkan {shown.length} dari {radarList.length} siswa
          </p>
          <Button onClick={onClose}>Tutup</Button>
        </>
      }
    >
      <div className="space-y-3 px-4 pb-3 sm:px-6">
        <div className="flex gap-2 max-sm:flex-col">
          <SearchField
            value={filter.text}
            onChange={text => change({ text })}
            placeholder="Cari nama atau NIS siswa..."
            className="flex-1"
          />
          <CustomDropdown
            aria-label="Kelas"
            className="sm:w-56"
            value={filter.kelas}
            onChange={kelas => change({ kelas })}
            options={[
              { value: ALL, label: `Semua Kelas (${radarList.length})` },
              ...sortedClasses(counts.perClass.keys()).map(kelas => ({
                value: kelas,
                label: `Kelas ${kelas} (${counts.perClass.get(kelas)})`,
              })),
            ]}
          />
        </div>
        <SegmentedControl
          label="Filter Kategori:"
          value={filter.category}
          onChange={category => change({ category })}
          options={[
            { value: 'all', label: `Semua Siswa (${radarList.length})` },
            { value: 'kosong', label: `Ada Nilai Kosong (${counts.kosong})` },
            { value: 'remedial', label: `Remedial KKM Saja (${counts.remedial})` },
          ]}
        />
      </div>
      <AsyncView
        query={{ ...radar, data: radar.data && shown }}
        errorTitle="Nilai siswa belum bisa dimuat"
        empty={
          <EmptyState
            title="Tidak ada data siswa ditemukan"
            text="Coba sesuaikan kata kunci pencarian atau filter kategori evaluasi."
          />
        }
      >
        {students => (
          <VirtualList label="Siswa di bawah KKM" items={students} itemKey={({ nis }) => nis} estimate={64}>
            {student => (
              <div className="border-line border-t">
                <Person
                  name={student.siswa}
                  note={`Kelas ${student.kelas} · NIS: ${student.nis}`}
                  onClick={() => toggle(student.nis)}
                  className="min-h-16 rounded-none! px-4 py-2 sm:px-6"
                  side={
                    <span className="flex items-center gap-2">
                      <Badge>
                        {student.totalKasus}
                        <span className="max-sm:hidden"> Catatan Nilai</span>
                      </Badge>
                      <ChevronDown
                        aria-label={opened.has(student.nis) ? 'Tutup' : 'Lihat Detail'}
                        className={
                          opened.has(student.nis) ? 'size-5 rotate-180 text-muted' : 'size-5 text-muted'
                        }
                      />
                    </span>
                  }
                />
                {opened.has(student.nis) && <ScoreDetail student={student} kkmMap={kkmMap} />}
              </div>
            )}
          </VirtualList>
        )}
      </AsyncView>
    </Panel>
  );
}

/**
 * Rendered only for unfolded students, so the splitting is not done for the rest of the list.
 */
function ScoreDetail({ student, kkmMap }: { student: RadarSiswa; kkmMap: KkmMap }) {
  // Separates subjects with empty marks from those with marks below the pass mark. A section
  // without subjects is left out with its heading. The pass mark is looked up by class and subject
  // together, so the same score can be judged differently in another class.
  const { mapelKosong, mapelRemedial } = splitRadarScores(student.rincian);
  return (
    <div className="space-y-3 bg-sunken px-4 py-3 text-sm sm:px-6">
      {mapelKosong.length > 0 && (
        <section>
          <h3 className="text-sm">
            Nilai Mapel Kosong / Belum Diinput Guru ({mapelKosong.length} Mata Pelajaran)
          </h3>
          <ul>
            {mapelKosong.map(({ mapel, count }) => (
              <li key={mapel} className="flex justify-between gap-3 py-1">
                <span>{mapel}</span>
                <span className="text-right text-muted">{count} kolom nilai kosong (skor 0)</span>
              </li>
            ))}
          </ul>
        </section>
      )}
      {mapelRemedial.length > 0 && (
        <section>
          <h3 className="text-sm">
            Nilai di Bawah KKM / Perlu Remedial ({mapelRemedial.length} Mata Pelajaran)
          </h3>
          <ul>
            {mapelRemedial.map(({ mapel, skorList }) => (
              <li key={mapel} className="flex justify-between gap-3 py-1">
                <span>{mapel}</span>
                <span className="text-right text-muted">
                  Skor diperoleh: {skorList.join(', ')} (Target KKM:{' '}
                  {kkmForClass(student.kelas, kkmMap, mapel)})
                </span>
              </li>
            ))}
          </ul>
        </section>
      )}
      <p className="text-muted text-xs">
        💡 <i>Rekomendasi Admin/Kepsek:</i> Konfirmasi guru pengampu mapel terkait nilai kosong, atau
        jadwalkan pembinaan remedial siswa.
      </p>
    </div>
  );
}
