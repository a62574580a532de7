/*
 * Shows who a student is, how to reach the parents, and four summary figures on grades,
 * attendance, points and notes. The figures are built from the student and then passed through
 * known, which blanks those whose data could not be loaded. Late days are handled apart from this,
 * since they are just a part of two figures. An archived semester changes several notes, because
 * less of it was kept.
 */
import { MessageCircle, Phone } from 'lucide-react';
import { ifRecorded } from '@/core/lib/coverage';
import { parentPhone, readSex } from '@/core/lib/students';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { type Figure, Figures } from '@/ui/Figures';
import { CARE_POINTS, recordsOf } from '../classData';
import type { RoomStudent } from '../queries';
import type { Room } from '../room';
import { formatDateIndo } from '../roomDates';
import { presenceOf } from './studentFigures';

const VERY_GOOD = 85;

/**
 * The tests run from the top down and the first match wins. With a pass mark of 75, a mean of 90
 * is "Sangat Baik", 80 is "Tuntas" and 60 is "Remedial", while 0 stands for no grades yet. Taking
 * the larger of VERY_GOOD and kkm matters when the pass mark is above 85: at a pass mark of 90, a
 * mean of 87 must not be praised and falls through to "Remedial".
 */
function gradeWord({ rataNilai: mean, kkm }: RoomStudent): string {
  if (mean >= Math.max(VERY_GOOD, kkm)) return 'Sangat Baik';
  if (mean >= kkm) return 'Tuntas';
  return mean > 0 ? 'Remedial' : 'Belum Ada';
}

/**
 * Zero points may also mean that nothing was recorded, so the praise goes through ifRecorded with
 * this one student's records. From one point up the word depends on CARE_POINTS, and reaching that
 * number already means "Perlu Binaan".
 */
function conductWord(student: RoomStudent): string {
  const { poinPelanggaran: points } = student;
  if (points === 0) return ifRecorded(recordsOf([student]), 'Disiplin');
  return points < CARE_POINTS ? 'Aman' : 'Perlu Binaan';
}

/** What each figure is worked out from. */
const READS: Record<string, Room['unread']> = {
  nilai: ['grades'],
  presensi: ['attendance'],
  poin: ['conduct'],
  catatan: ['notes', 'conduct'],
};

interface DossierHeroProps {
  student: RoomStudent;
  kelas: string;
  /**
   * Shown as it comes in the accent badge, so the caller has to pass text that is ready to read.
   */
  place: string;
  /** The figures are the archive's, which keeps no late days and no notes. */
  isPurged: boolean;
  /**
   * Names the parts of the room's data that are not loaded. READS links these names to the
   * figures, and "late" is looked up separately.
   */
  unread: Room['unread'];
  onContact: () => void;
}

/** Who the child is and how it is doing, in one look. */
export function DossierHero({ student, kelas, place, isPurged, unread, onContact }: DossierHeroProps) {
  const { nama, nis, nisn, jk, foto, tempat_lahir, tanggal_lahir, rataNilai, counts, poinPelanggaran } =
    student;
  // Decides between a call link and the text saying that there is no number. The message button
  // does not depend on it and is always offered.
  const phone = parentPhone(student);
  // "late" is missing from READS on purpose of the layout: when late days are unread, a dash
  // replaces this one number, and the rest of the attendance and points figures stays visible.
  const late = unread.includes('late') ? '-' : counts.Terlambat;
  // One unread part is enough to blank a figure: "catatan" needs notes and conduct, so it goes
  // blank if either is missing. The replacement is built anew from key and label, which drops the
  // tone too, so a dash is never coloured as trouble. A key without an entry in READS passes
  // through unchanged.
  const known = (figures: Figure[]): Figure[] =>
    figures.map(figure =>
      READS[figure.key]?.some(part => unread.includes(part))
        ? { key: figure.key, label: figure.label, value: '-', note: 'Belum bisa dimuat' }
        : figure,
    );
  // For an archived semester the late days are left out of both notes instead of being shown as a
  // dash, the points figure gives the number of cases in place of the word from conductWord, and
  // the last figure has no value at all.
  return (
    <div className="grid gap-4 lg:sticky lg:top-10">
      <Card id="tour-dossier-hero">
        <div className="flex items-start gap-3">
          <Avatar name={nama || 'S'} src={foto} size="lg" />
          <div className="min-w-0 flex-1">
            <h2 className="line-clamp-2 text-base">{nama}</h2>
            <p className="mt-0.5 text-muted text-sm">Kelas {kelas}</p>
            <p className="mt-1 flex flex-wrap gap-1">
              <Badge tone="accent">{place}</Badge>
              {readSex(jk) && <Badge>{readSex(jk) === 'P' ? 'Pr' : 'Lk'}</Badge>}
            </p>
          </div>
        </div>
        <p className="mt-3 text-muted text-sm tabular-nums">
          NIS: {nis} • NISN: {nisn || '-'}
          <br />
          TTL: {tempat_lahir || '-'}, {formatDateIndo(tanggal_lahir)}
        </p>
        <div id="tour-dossier-contact" className="mt-3 flex items-center gap-2 *:flex-1">
          <Button
            icon={MessageCircle}
            title="Kirim pesan langsung ke Orang Tua via WhatsApp"
            onClick={onContact}
          >
            Hubungi WA
          </Button>
          {phone ? (
            <a
              href={`tel:${phone}`}
              className="inline-flex min-h-control items-center justify-center gap-2 rounded-control border border-edge/70 bg-card px-3.5 font-medium text-sm hover:border-edge hover:bg-sunken"
            >
              <Phone className="size-4.5" aria-hidden />
              Telepon
            </a>
          ) : (
            <span className="text-center text-muted text-sm">No HP Kosong</span>
          )}
        </div>
      </Card>
      <div id="tour-dossier-metrics">
        <Figures
          label="Ringkasan siswa"
          className="sm:grid-cols-4 lg:grid-cols-2!"
          figures={known([
            {
              key: 'nilai',
              label: 'Rata-rata Nilai',
              value: rataNilai > 0 ? rataNilai.toFixed(1) : '-',
              tone: rataNilai > 0 && rataNilai < student.kkm ? 'trouble' : undefined,
              note: `${gradeWord(student)} • ${student.subjects.length} Mapel Dinilai`,
            },
            {
              key: 'presensi',
              label: 'Presensi Kelas',
              value: (
                <>
                  {counts.Hadir} <span className="font-normal text-muted text-sm">Hari Hadir</span>
                </>
              ),
              note: (
                <>
                  {presenceOf(counts).percent} Hadir
                  <span className="block">
                    {!isPurged && `T: ${late} • `}I: {counts.Izin} • S: {counts.Sakit} •{' '}
                    <b className={counts.Alpha > 0 ? 'text-trouble' : 'font-normal'}>A: {counts.Alpha}</b>
                  </span>
                </>
              ),
            },
            {
              key: 'poin',
              label: 'Poin Pelanggaran',
              value: poinPelanggaran,
              tone: poinPelanggaran > CARE_POINTS ? 'trouble' : undefined,
              note: (
                <>
                  {isPurged ? `${student.kasusCount} Kasus` : conductWord(student)}
                  <span className="block">
                    {!isPurged && `${late}x Telat • `}
                    {counts.Alpha}x Alpha
                  </span>
                </>
              ),
            },
            {
              key: 'catatan',
              label: 'Bimbingan & Prestasi',
              value: isPurged ? (
                '-'
              ) : (
                <>
                  {student.penghargaanCount + student.kasusCount}{' '}
                  <span className="font-normal text-muted text-sm">Total Rekam</span>
                </>
              ),
              note: isPurged ? (
                'Tidak ikut diarsipkan'
              ) : (
                <>
                  {student.penghargaanCount} Prestasi
                  <span className="block">{student.kasusCount} Catatan Perhatian / Kasus</span>
                </>
              ),
            },
          ])}
        />
      </div>
    </div>
  );
}
