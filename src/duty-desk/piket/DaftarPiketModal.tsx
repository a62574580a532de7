/*
 * Shows one of three lists in a panel: classes without a teacher, or permits in two selections.
 * The type picks the heading and the kind of line, while the rows are drawn just as the caller
 * passes them. Nothing is filtered here, so the caller must hand over permits that already fit the
 * heading.
 */
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { Person } from '@/ui/Person';
import { formatNamaGuru, isFilled, isLate, type Lesson, teacherOf } from '../shared/dutyDay';
import { markPermitBackInClass, useDeskWork } from './mutations';
import type { Permit } from './queries';

/**
 * Each entry is a title and a note, in that order. as const keeps them as pairs for the
 * destructuring below, and the keys form ListType, so a new key widens that type as well.
 */
const HEADS = {
  kelas_kosong: ['Daftar Kelas Kosong', 'Kelas tanpa kehadiran guru hari ini'],
  total_izin: ['Daftar Total Izin', 'Siswa yang izin keluar / masuk kelas'],
  belum_kembali: ['Siswa Belum Kembali', 'Siswa izin keluar dan belum lapor kembali'],
} as const;

export type ListType = keyof typeof HEADS;

interface DaftarPiketModalProps {
  type: ListType;
  empty: readonly Lesson[];
  permits: readonly Permit[];
  onClose: () => void;
}

/** What is behind the three figures of the report tab. */
export function DaftarPiketModal({ type, empty, permits, onClose }: DaftarPiketModalProps) {
  const [title, note] = HEADS[type];
  // Serves the empty message alone; the lines below map the original arrays, where the type of
  // each row is known.
  const rows = type === 'kelas_kosong' ? empty : permits;
  return (
    <Panel open onClose={onClose} title={title} note={note}>
      {rows.length === 0 && (
        <p className="py-8 text-center text-muted text-sm">Tidak ada data untuk kategori ini.</p>
      )}
      <ul className="divide-y divide-line">
        {type === 'kelas_kosong'
          ? empty.map(lesson => <EmptyClass key={lesson.slot.id} lesson={lesson} />)
          : permits.map(permit => <PermitLine key={permit.id} permit={permit} />)}
      </ul>
    </Panel>
  );
}

/**
 * Lateness is tested first. Of the rest, 'Izin' is merely informative and whatever remains,
 * 'Kosong' included, counts as trouble.
 */
function statusTone(status: string): Tone {
  if (isLate(status)) return 'attention';
  return status === 'Izin' ? 'info' : 'trouble';
}

function EmptyClass({ lesson: { slot, own, leave } }: { lesson: Lesson }) {
  // The lesson's own record comes before the teacher's leave, and || lets an empty string fall
  // through as well. Without a record but with a leave of 'Izin' the badge reads 'Izin'; with
  // neither it reads 'Kosong'.
  const status = own?.status_guru || leave?.status || 'Kosong';
  // Becomes false when no substitute is entered, and the line is then left out below; the task
  // works the same way.
  const inval = isFilled(own?.guru_inval) && `Inval: ${formatNamaGuru(own.guru_inval)}`;
  const task = isFilled(own?.tugas_pengganti) && `"${own.tugas_pengganti}"`;
  return (
    <li className="flex items-start gap-3 py-3 text-sm">
      <span className="w-10 shrink-0 text-center text-muted text-xs">
        JAM <b className="block font-semibold text-ink text-lg tabular-nums">{slot.jam_ke}</b>
      </span>
      <span className="min-w-0 flex-1">
        <b className="font-semibold text-base">{slot.kelas}</b>
        <span className="block">{slot.mapel || '-'}</span>
        <span className="block text-muted">{formatNamaGuru(teacherOf(slot) || leave?.nama_guru)}</span>
        {inval && <span className="block text-care">{inval}</span>}
        {task && <span className="block text-muted">{task}</span>}
      </span>
      <Badge tone={statusTone(status)}>{status}</Badge>
    </li>
  );
}

function PermitLine({ permit }: { permit: Permit }) {
  const { isBusy } = useDeskWork();
  // Decides on the button, not on the colour alone: 'Pulang' gets the same attention tone but no
  // button, as that student isn't expected back.
  const isOut = permit.status === 'Belum Kembali';
  return (
    <li className="py-3">
      <Person
        name={permit.nama_siswa ?? '-'}
        note={`${permit.kelas} · ${permit.kategori_izin || 'Izin'}`}
        side={
          <Badge tone={isOut || permit.status === 'Pulang' ? 'attention' : 'good'}>{permit.status}</Badge>
        }
      />
      <p className="mt-1 flex items-center justify-between gap-3 pl-12 text-muted text-sm">
        <span className="min-w-0 truncate">"{permit.alasan}"</span>
        {isOut && (
          <Button
            size="sm"
            disabled={isBusy}
            onClick={() => void markPermitBackInClass(permit)}
            className="shrink-0"
          >
            Tandai Kembali
          </Button>
        )}
      </p>
    </li>
  );
}
