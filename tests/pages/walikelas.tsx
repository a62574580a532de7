/*
 * Loads one homeroom class with its attendance and offers three buttons: the lesson matrix and two
 * printed reports. loadClass joins the pupils to their lessons and shapes a record for each, which
 * Room keeps in state and hands to all three. The names and attendance come from the backend,
 * while points, late arrivals and offences are fixed samples. Without a session a line of text
 * takes the place of the room.
 */
import '@/ui/theme.css';
import { StrictMode, useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { attendanceLetter, foldAttendanceDay, readAttendance } from '@/core/lib/attendance';
import { spokenDay } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { activePeriod } from '@/core/lib/period';
import { readSession, type SessionUser } from '@/core/session/sessionRecord';
import { MatriksModal } from '@/lessons/shared/MatriksModal';
import { handleCetakPresensi, handleCetakTatib } from '@/lessons/shared/PrintUtils';
import { Button } from '@/ui/Button';

/** What a homeroom room opens for its class: the attendance matrix and the two reports, over the school's real rows. */

type Lesson = [tanggal: string, status: string, mapel: string | null, jam: string | null];

async function loadClass({ id_sekolah, waliKelas, ...record }: SessionUser) {
  const roll = supabase.from('siswa').select('nis,nama').match({ id_sekolah, kelas: waliKelas });
  // This name order carries through to the result, since the records are mapped from students and
  // not from the lessons found.
  const students = rowsOf(await roll.eq('status', 'Aktif').order('nama'));
  const { tahun_ajaran, semester } = activePeriod(record);
  // One call fetches the lessons of the whole class, so it has to wait for the roll that supplies
  // the numbers.
  const lessons = await supabase.rpc(
    'presensi_siswa',
    {
      p_id_sekolah: id_sekolah,
      p_tahun_ajaran: tahun_ajaran,
      p_semester: semester,
      p_nis: students.map(({ nis }) => nis),
    },
    READING,
  );
  const found = new Map(rowsOf(lessons).map(({ nis, pelajaran }) => [nis, pelajaran as unknown as Lesson[]]));
  return students.map(({ nis, nama }) => {
    // A pupil without lessons still gets a record, with empty lists and all counts at zero.
    const own = found.get(nis) ?? [];
    // Folds the lessons of a date into one status. The hour is taken from the first lesson of that
    // date, whatever status the day ends up with.
    const dailyAbsen = [...groupBy(own, ([tanggal]) => tanggal)].map(([tanggal, day]) => ({
      tanggal,
      status: foldAttendanceDay(day.map(([, status]) => readAttendance(status))).toLowerCase(),
      jam: day[0]![3],
    }));
    // Counts are made from folded days, not lessons: a pupil present in four lessons on one date
    // adds 1 to Hadir. The lowercased status must still be readable by readAttendance, as the
    // result is used without a null check.
    const letters = dailyAbsen.map(({ status }) => attendanceLetter(readAttendance(status)!));
    const count = (letter: string) => letters.filter(one => one === letter).length;
    // dailyAbsen has one entry per date and rawAbsen one per lesson. The fixed total of 15 points
    // agrees with the single offence worth 15, so change them together.
    return {
      nis,
      nama,
      dailyAbsen,
      rawAbsen: own.map(([tanggal, status, mapel]) => ({ tanggal, status, mapel })),
      counts: {
        Hadir: count('H'),
        Terlambat: count('T'),
        Izin: count('I'),
        Sakit: count('S'),
        Alpha: count('A'),
      },
      poinPelanggaran: 15,
      rawTelat: [{ tanggal: '2026-12-01', jam_kedatangan: '07.24' }],
      rawLanggar: [{ tanggal: '2026-12-02', bentuk_pelanggaran: 'Seragam <b>tidak</b> lengkap', poin: 15 }],
    };
  });
}

type ClassList = Awaited<ReturnType<typeof loadClass>>;

function Room({ user }: { user: SessionUser }) {
  const [students, setStudents] = useState<ClassList | null>(null);
  const [isOpen, setOpen] = useState(false);
  // The void makes the effect return undefined; React would take a returned promise for a cleanup
  // function. The user object is read once outside the components, so its identity holds and the
  // load does not repeat with each draw.
  useEffect(() => void loadClass(user).then(setStudents), [user]);
  // Null means still loading. A class without pupils is an empty array, which passes this check
  // and shows the buttons.
  if (!students) return null;
  // The attendance report covers the whole class, the Tatib one just the first two pupils by name.
  return (
    <div className="flex gap-2 p-4">
      <Button onClick={() => setOpen(true)}>Matriks Mapel</Button>
      <Button
        onClick={() => void handleCetakPresensi(user, () => students, { start: '', end: '' }, spokenDay)}
      >
        Laporan Presensi
      </Button>
      <Button onClick={() => void handleCetakTatib(user, () => students.slice(0, 2), spokenDay)}>
        Laporan Tatib
      </Button>
      <MatriksModal isOpen={isOpen} onClose={() => setOpen(false)} user={user} siswaList={students} />
    </div>
  );
}

const user = readSession();
createRoot(document.getElementById('root')!).render(
  <StrictMode>{user ? <Room user={user} /> : 'Masuk terlebih dahulu.'}</StrictMode>,
);
