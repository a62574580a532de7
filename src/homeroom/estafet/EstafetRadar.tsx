/*
 * Lists the students of a class about whom earlier semesters left something, and offers the
 * actions on them. The entries are derived from the students' archives, narrowed by the chosen
 * mode and drawn one `Entry` each. The note panel gets all entries, not the narrowed list, so it
 * finds the stored message of a student who is filtered out. Nothing is changed locally after a
 * save: `onUpdated` asks for the class to be read again, and the new `room.students` yields new
 * entries.
 */
import { Check, PencilLine } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { SegmentedControl } from '@/ui/SegmentedControl';
import type { Room } from '../room';
import { EstafetNotePanel } from './EstafetNotePanel';
import { type EstafetEntry, estafetEntries, hasClosedPeriod, needsCare } from './estafet';
import { markTuntasSusulan } from './saveEstafet';

interface EstafetRadarProps {
  room: Room;
  /** Something was stored: the class is read again. */
  onUpdated: () => void;
}

/** What was left open in earlier semesters, and what the teachers of that time want the next to know. */
export function EstafetRadar({ room, onUpdated }: EstafetRadarProps) {
  const [mode, setMode] = useState<'perlu_tindak' | 'semua_estafet'>('perlu_tindak');
  // The NIS whose message is being edited; null keeps the panel closed. Both the general button
  // and the pencil of an entry set it.
  const [noteOf, setNoteOf] = useState<string | null>(null);
  // Depends on the student list alone, so switching the mode or opening the panel doesn't go
  // through the archives again.
  const entries = useMemo(() => estafetEntries(room.students), [room.students]);
  // Counts students, not subjects: one with three open subjects and one with two give 2. A student
  // who only has a message isn't counted here, though `needsCare` does list them.
  const owing = entries.filter(({ unresolvedKkm }) => unresolvedKkm.length > 0).length;
  // The narrower mode leaves out entries without a message whose subjects have all been made good,
  // and those that exist only because of `perhatian_khusus`. Filtering keeps the order, so whoever
  // owes most stays on top.
  const shown = mode === 'perlu_tindak' ? entries.filter(needsCare) : entries;
  // The general button needs some student to start from, and the panel lets the teacher choose
  // another. An empty class has no first student, and so no button.
  const first = room.students[0];

  return (
    <Card
      flush
      title={
        <>
          Radar Estafet Semester & Wali Kelas Sebelumnya{' '}
          {owing > 0 && <Badge tone="attention">{owing} Siswa Belum Tuntas KKM Lalu</Badge>}
        </>
      }
      note={
        <span className="max-sm:hidden">
          Memori berkesinambungan antarguru: tanggungan mapel di bawah KKM & pesan serah-terima dari
          semester/tahun sebelumnya tetap tampil meski data harian sudah dibersihkan.
        </span>
      }
      className="lg:flex lg:h-full lg:max-h-120 lg:flex-col"
    >
      <div className="flex flex-wrap items-center gap-2 px-4 pb-3 lg:px-5">
        {entries.length > 0 && (
          <SegmentedControl
            label="Estafet yang ditampilkan"
            options={[
              { value: 'perlu_tindak', label: 'Perlu Atensi' },
              { value: 'semua_estafet', label: `Semua (${entries.length})` },
            ]}
            value={mode}
            onChange={setMode}
          />
        )}
        {first && (
          <Button icon={PencilLine} onClick={() => setNoteOf(first.nis)} className="ml-auto max-sm:w-full">
            Tulis Pesan Estafet
          </Button>
        )}
      </div>
      {shown.length === 0 ? (
        <p className="border-line border-t px-4 py-5 text-muted text-sm lg:px-5">
          {hasClosedPeriod(room.students)
            ? 'Tidak ada tanggungan nilai di bawah KKM dari semester sebelumnya.'
            : 'Belum ada arsip nilai dari semester sebelumnya.'}
          <br />
          Anda juga dapat menyiapkan <b>Pesan Estafet</b> sejak sekarang untuk Wali Kelas di tahun ajaran
          berikutnya.
        </p>
      ) : (
        // On phones one row that scrolls sideways: however many they are, the parents' requests stay near.
        <ul className="flex min-h-0 flex-1 gap-3 overflow-x-auto overscroll-x-contain border-line border-t p-4 lg:flex-col lg:gap-0 lg:divide-y lg:divide-line lg:overflow-y-auto lg:px-5 lg:py-0">
          {shown.map(entry => (
            <li
              key={entry.nis}
              className="w-75 shrink-0 rounded-card border border-line p-3 lg:w-auto lg:rounded-none lg:border-x-0 lg:px-0 lg:first:border-t-0"
            >
              <Entry
                entry={entry}
                onOpen={() => room.openDossier(entry.nis)}
                onEdit={() => setNoteOf(entry.nis)}
                onClear={owed =>
                  void markTuntasSusulan(room.teacher.id_sekolah, entry, owed).then(
                    isStored => isStored && onUpdated(),
                  )
                }
              />
            </li>
          ))}
        </ul>
      )}
      <EstafetNotePanel
        room={room}
        entries={entries}
        nis={noteOf}
        onClose={() => setNoteOf(null)}
        onSaved={onUpdated}
      />
    </Card>
  );
}

interface EntryProps {
  entry: EstafetEntry;
  onOpen: () => void;
  onEdit: () => void;
  /**
   * Hands over the whole subject, because the dialog that follows shows its old score and checks
   * the new one against its `kkm`.
   */
  onClear: (owed: EstafetEntry['unresolvedKkm'][number]) => void;
}

/**
 * Draws one student's open subjects and message. The line about cleared subjects waits until
 * nothing is open: with three subjects of which one is cleared, two rows and no count appear; once
 * all three are cleared, the rows give way to a count of 3. Subjects are keyed by `mapel`, so a
 * name must occur once per student.
 */
function Entry({ entry, onOpen, onEdit, onClear }: EntryProps) {
  const { nis, nama, asalKelas, latestLabel, unresolvedKkm, resolvedKkmCount } = entry;
  return (
    <div className="text-sm">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <button type="button" onClick={onOpen} className="text-left font-medium hover:text-accent-strong">
            {nama}
          </button>
          <p className="text-muted text-xs">
            NIS {nis} • Asal: Kelas {asalKelas} ({latestLabel})
          </p>
        </div>
        <IconButton icon={PencilLine} label="Edit Pesan" onClick={onEdit} className="-mt-1.5 -mr-2" />
      </div>
      {unresolvedKkm.length > 0 && (
        <>
          <p className="mt-1 text-muted text-xs">Nilai Semester Lalu Belum KKM:</p>
          <ul>
            {unresolvedKkm.map(owed => (
              <li key={owed.mapel} className="flex items-center justify-between gap-2 py-1">
                <span>
                  {owed.mapel}: <b className="text-trouble">{owed.nilai}</b>{' '}
                  <span className="text-muted">(KKM {owed.kkm})</span>
                </span>
                <Button
                  size="sm"
                  icon={Check}
                  title="Tandai sudah menuntaskan perbaikan susulan"
                  onClick={() => onClear(owed)}
                >
                  Tuntas
                </Button>
              </li>
            ))}
          </ul>
        </>
      )}
      {unresolvedKkm.length === 0 && resolvedKkmCount > 0 && (
        <p className="mt-1 text-good">{resolvedKkmCount} mapel susulan sudah dituntaskan</p>
      )}
      {entry.catatanSerahTerima && (
        <p className="mt-2">
          <span className="block text-muted text-xs">Pesan Estafet ({entry.waliPengirim}):</span>“
          {entry.catatanSerahTerima}”
        </p>
      )}
    </div>
  );
}
