/*
 * Puts an icon button on the page that opens a panel with one student's prayers and recitations,
 * one tab for each. Each tab runs its own query and maps the rows to timeline entries, and each
 * entry may carry a button for deletion. That button hands a ready-made argument list for
 * `removeRecord` to `askAndRemove`, which deletes only after the dialog was confirmed. The lists
 * are mounted only while the panel is open, so a page that shows the button doesn't yet ask for
 * any history.
 */
import { useQuery } from '@tanstack/react-query';
import { History, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { carryOut } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { dayKey, parseDay, spokenDay } from '@/core/lib/dates';
import { storedRoleWords } from '@/core/session/roles';
import { readSession } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Panel } from '@/ui/Panel';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Timeline } from '@/ui/Timeline';
import type { EntryKind } from './EntryTab';
import { gradeTone } from './memorisation';
import { removeRecord } from './mutations';
import { toneOf, type WorshipStudent } from './prayers';
import { memorisationHistory, prayerHistory } from './queries';

const TABS = [
  { value: 'presensi', label: 'Presensi Sholat' },
  { value: 'setoran', label: 'Setoran Hafalan' },
] as const;

/**
 * Built once for the module, because creating an `Intl.DateTimeFormat` costs far more than using
 * it, and a history formats one date per row.
 */
const longDay = new Intl.DateTimeFormat('id', { dateStyle: 'full' });

/**
 * Joins the written-out day and the time. A day for which `dayKey` finds no key is shown as it is
 * stored, since it could not be parsed; a time of null is filtered out together with its
 * separator, so no bullet is left dangling.
 */
function when(day: string, time: string | null): string {
  const key = dayKey(day);
  return [key ? longDay.format(parseDay(key)) : day, time].filter(Boolean).join(' • ');
}

interface HistoryProps {
  idSekolah: string;
  student: WorshipStudent;
}

/** Opens what a student has prayed and recited so far, over whatever lies open. */
export function HistoryButton({
  startsWith = 'presensi',
  ...history
}: HistoryProps & { startsWith?: EntryKind }) {
  // `history` is the rest of the props, `idSekolah` and `student`, and is passed on unchanged to
  // whichever list is open.
  const { nama, kelas } = history.student;
  const [isOpen, setOpen] = useState(false);
  // `startsWith` counts only at the first render. After that the tab is the user's choice, and it
  // is kept when the panel is closed and opened again.
  const [tab, setTab] = useState<EntryKind>(startsWith);
  return (
    <>
      <IconButton icon={History} label="Lihat Riwayat Ubudiyyah" onClick={() => setOpen(true)} />
      <Panel
        open={isOpen}
        onClose={() => setOpen(false)}
        title="Riwayat Ubudiyyah"
        note={`${nama} • ${kelas || '-'}`}
      >
        <SegmentedControl
          label="Riwayat"
          options={TABS}
          value={tab}
          onChange={setTab}
          wide
          className="mb-4"
        />
        {isOpen && (tab === 'presensi' ? <Prayers {...history} /> : <Memorisations {...history} />)}
      </Panel>
    </>
  );
}

/**
 * The rest parameter takes its type from `removeRecord`, so a record that doesn't fit that
 * function fails to compile where the button is drawn. `what` serves only the wording of the
 * question.
 */
async function askAndRemove(what: string, ...record: Parameters<typeof removeRecord>): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Hapus Catatan?',
    text: `${what} akan dihapus dari buku ibadah.`,
    icon: 'warning',
    danger: true,
    restsOn: [],
    confirmButtonText: 'Ya, Hapus',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // The deletion is passed as a function, not as a running promise: it begins when `carryOut`
  // calls it. Any answer but a confirmation ends here with nothing changed.
  if (isConfirmed) await carryOut('Menghapus...', () => removeRecord(...record), 'Catatan telah dihapus.');
}

/** For those who keep the book: students write into it, too, and sometimes what doesn't belong there. */
function RemoveButton({ what, record }: { what: string; record: Parameters<typeof removeRecord> }) {
  // One matching word is enough: a role that yields 'siswa' beside other words gets no button
  // either. The session is read at each render, not passed in by the parent.
  if (storedRoleWords(readSession()?.role).includes('siswa')) return null;
  return (
    <IconButton
      icon={Trash2}
      label={`Hapus ${what}`}
      variant="danger"
      className="-mt-4 -mb-2"
      onClick={() => void askAndRemove(what, ...record)}
    />
  );
}

/**
 * A prayer has no id of its own here: school, `nis`, day and session together name the record to
 * delete, and day and session serve as the key within one student's list. Only the title shortens
 * an excuse; the colour and the deletion still receive the full `status`.
 */
function Prayers({ idSekolah, student }: HistoryProps) {
  const query = useQuery(prayerHistory(idSekolah, student.nis));
  return (
    <AsyncView
      query={query}
      errorTitle="Riwayat belum bisa dimuat"
      empty={<EmptyState title="Belum Ada Data" text="Belum ada riwayat presensi sholat untuk siswa ini." />}
    >
      {rows => (
        <Timeline
          label="Presensi Sholat"
          entries={rows.map(({ tanggal, sesi, status, jam_scan }) => ({
            key: `${tanggal} ${sesi}`,
            time: when(tanggal, jam_scan),
            // Why somebody was excused is for nobody who looks over a shoulder.
            title: `${status?.startsWith('Udzur') ? 'Udzur' : status} • ${sesi}`,
            tone: toneOf(status),
            side: (
              <RemoveButton
                what={`${sesi}, ${spokenDay(tanggal)}`}
                record={[
                  'log_sholat',
                  { id_sekolah: idSekolah, nis: student.nis, tanggal, sesi },
                  { status },
                ]}
              />
            ),
          }))}
        />
      )}
    </AsyncView>
  );
}

/**
 * Recitations are deleted by school and `id`, because a child may recite twice on one day. The
 * title names verses only when both ends are there: 1 and 7 give "Ayat 1–7", while a missing end
 * leaves the surah alone. Empty kind, examiner or note drop out of the detail line along with
 * their separators.
 */
function Memorisations({ idSekolah, student }: HistoryProps) {
  const query = useQuery(memorisationHistory(idSekolah, student.nis));
  return (
    <AsyncView
      query={query}
      errorTitle="Riwayat belum bisa dimuat"
      empty={<EmptyState title="Belum Ada Data" text="Belum ada riwayat setoran hafalan untuk siswa ini." />}
    >
      {rows => (
        <Timeline
          label="Setoran Hafalan"
          entries={rows.map(row => ({
            key: row.id,
            time: when(row.tanggal, row.jam_setor),
            title: `${row.surah}${row.ayat_mulai && row.ayat_akhir ? ` · Ayat ${row.ayat_mulai}–${row.ayat_akhir}` : ''}`,
            detail: [
              row.jenis_setoran,
              row.penguji && `oleh ${row.penguji}`,
              row.catatan && `📝 ${row.catatan}`,
            ]
              .filter(Boolean)
              .join(' · '),
            side: (
              <span className="flex items-center gap-1">
                <Badge tone={gradeTone(row.nilai)}>{row.nilai}</Badge>
                <RemoveButton
                  what={`${row.surah}, ${spokenDay(row.tanggal)}`}
                  record={['setoran_hafalan', { id_sekolah: idSekolah, id: row.id }]}
                />
              </span>
            ),
            tone: gradeTone(row.nilai),
          }))}
        />
      )}
    </AsyncView>
  );
}
