/*
 * Shows one student of the class at a time: a bar to move between students, a summary card and
 * four tabs. ProfilSiswa360 finds the student by number and hands it to Dossier, which prepares
 * what the parts below share. The choice of student belongs to the caller and changes through
 * onSelectNis, while the open tab is state in here. The contact details are read separately and
 * laid over the room's student for the chat and the family tab; the marks, the rank and the
 * printout use the student as the room has it.
 */
import { ArrowLeft, ChevronLeft, ChevronRight, Printer } from 'lucide-react';
import { Activity, type ReactNode, useState } from 'react';
import { useChosen } from '@/core/backend/useChosen';
import { useNewest } from '@/core/backend/useNewest';
import type { AcademicPeriod } from '@/core/lib/period';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { ErrorState } from '@/ui/ErrorState';
import { IconButton } from '@/ui/IconButton';
import { Tabs } from '@/ui/Tabs';
import { useIsPhone } from '@/ui/useMediaQuery';
import { rankingOf } from '../classData';
import { type RoomStudent, readFamily } from '../queries';
import { printWhole, type Room } from '../room';
import { AkademikTab } from './AkademikTab';
import { handleContactWhatsApp } from './contactParents';
import { DossierHero } from './DossierHero';
import { OrtuTab } from './OrtuTab';
import { PresensiTab } from './PresensiTab';
import { handlePrintDossier } from './printDossier';
import { presenceOf } from './studentFigures';
import { TatibTab } from './TatibTab';

interface ProfilSiswa360Props {
  room: Room;
  /** A number that nobody in the class has stands for the first student. */
  currentNis: string;
  period: AcademicPeriod;
  /**
   * Has to lead to a new currentNis, since the student shown is derived from that prop and not
   * stored here.
   */
  onSelectNis: (nis: string) => void;
  onBackToKolektif: () => void;
  onSync: () => Promise<unknown>;
}

/**
 * Keys both the open tab and the record of tab bodies, so a name added here does not compile until
 * it has a body.
 */
type TabName = 'akademik' | 'presensi' | 'tatib' | 'ortu';

/** One child at a time, everything about it in this semester. The next child keeps tab, filter and place. */
export function ProfilSiswa360(props: ProfilSiswa360Props) {
  const { students } = props.room;
  // findIndex gives -1 for an unknown number, which Math.max turns into 0, the first student.
  const at = Math.max(
    0,
    students.findIndex(({ nis }) => nis === props.currentNis),
  );
  // Undefined just when the class is empty, as the index is otherwise within the list; that case
  // gets the empty state below.
  const student = students[at];
  // Rendered without a key, so React keeps the same Dossier when the student changes, and with it
  // the open tab. A key made of the number would reset that state with each switch.
  if (student) return <Dossier {...props} student={student} at={at} />;
  return (
    <Card>
      <EmptyState
        title="Tidak Ada Siswa Terpilih"
        text="Silakan kembali ke dasbor kelas untuk memilih siswa."
        action={<Button onClick={props.onBackToKolektif}>Kembali ke Dasbor Kelas</Button>}
      />
    </Card>
  );
}

interface DossierProps extends ProfilSiswa360Props {
  student: RoomStudent;
  at: number;
}

/** Whoever has no marks yet has no place either. */
function placeIn(students: readonly RoomStudent[], student: RoomStudent): string | null {
  // indexOf compares by identity, so student has to be the object from the list and not a copy
  // such as family. A student found at index 4 of 30 reads "Peringkat #5 dari 30".
  const ranking = rankingOf(students, student.kelas);
  return student.rataNilai > 0 ? `Peringkat #${ranking.indexOf(student) + 1} dari ${ranking.length}` : null;
}

function Dossier({ room, student, at, period, onSelectNis, onBackToKolektif, onSync }: DossierProps) {
  const { students, teacher, isPurged, unread } = room;
  const { nis } = student;
  // Of a teacher who leads several classes, parents read the child's own.
  const kelas = student.kelas || room.kelas;
  const isPhone = useIsPhone();
  const [tab, setTab] = useState<TabName>('akademik');
  const place = placeIn(students, student);
  // Colleagues enter marks and absences of the class all day, which are no news for a greeting.
  const { nama, wa_ortu, no_telp, no_hp } = student;
  // School and student number form the key, so another child means another read. The four fields
  // handed over next are the name and the phone numbers the room already holds.
  const { row, restsOn } = useChosen(
    ['keluarga', teacher.id_sekolah, nis],
    { nama, wa_ortu, no_telp, no_hp },
    () => readFamily(teacher.id_sekolah, nis),
  );
  // Fields of the read row win over the room's. As long as there is no row, the spread adds
  // nothing and the room's data stands.
  const family = { ...student, ...row };
  // Shared by the summary card and the family tab, so both buttons write to the same number with
  // the same greeting.
  const contact = () => void handleContactWhatsApp(family, kelas, teacher, restsOn);
  const facts = { student, place, kelas, teacher, period };
  // Watches the very object that is printed. The result goes along to the print job as its
  // restsOn, so facts and newest should keep describing the same things.
  const newest = useNewest(facts);
  // The print job is passed as a callback, so printWhole, which gets the room as well, decides
  // when it starts.
  const print = () => printWhole(room, () => handlePrintDossier(facts, newest));
  // Offences, late days and notes counted together for the badge of the discipline tab: 2, 3 and 1
  // make 6. Notes count whether they praise or not.
  const records = student.rawLanggar.length + student.rawTelat.length + student.rawCatatan.length;
  // The order of the checks matters for attendance: a purged period is reported first, then
  // attendance that could not be read with a way to retry, and only then the tab with its figures.
  // Otherwise missing data would look like a student without lessons.
  const bodies: Record<TabName, ReactNode> = {
    akademik: <AkademikTab student={student} semester={period.semester} isPurged={isPurged} />,
    presensi: isPurged ? (
      <PeriodPurgedNotice />
    ) : unread.includes('attendance') ? (
      <ErrorState title="Presensi belum bisa dimuat" onRetry={() => void onSync()} />
    ) : (
      <PresensiTab student={student} onSync={onSync} />
    ),
    tatib: isPurged ? <PeriodPurgedNotice /> : <TatibTab student={student} />,
    ortu: <OrtuTab student={family} onContact={contact} />,
  };

  // The neighbours may be taken with a non-null assertion because the arrows are disabled at both
  // ends of the list. In a purged period the print button is gone and the discipline badge takes
  // the stored kasusCount in place of the counted records. The attendance badge is left out while
  // attendance is unread, so that no false zero shows. The bodies stay mounted inside Activity,
  // and changing tabs just switches which one is visible.
  return (
    <>
      <div className="flex items-center justify-between gap-2">
        <Button variant="ghost" icon={ArrowLeft} onClick={onBackToKolektif} className="-ml-2">
          {isPhone ? 'Dasbor Kelas' : 'Kembali ke Dasbor Kolektif'}
        </Button>
        {!isPurged && (
          <Button
            id={isPhone ? 'tour-dossier-print-m' : 'tour-dossier-print-d'}
            icon={Printer}
            onClick={() => void print()}
          >
            {isPhone ? 'Cetak Profil' : 'Cetak Profil 1 Lembar'}
          </Button>
        )}
      </div>
      <nav
        id="tour-dossier-switcher"
        aria-label="Pindah siswa"
        className="sticky -top-4 z-sticky -mx-4 flex items-center gap-2 bg-page px-4 py-2 md:-top-6 md:mx-0 md:px-0"
      >
        <IconButton
          icon={ChevronLeft}
          variant="quiet"
          label="Siswa Sebelumnya"
          disabled={at === 0}
          onClick={() => onSelectNis(students[at - 1]!.nis)}
        />
        <CustomDropdown
          aria-label="Pilih siswa"
          options={students.map(({ nis: value, nama, rataNilai }, index) => ({
            value,
            label: `${index + 1}. ${nama}`,
            note: rataNilai > 0 ? `${value} • Rata ${rataNilai.toFixed(1)}` : value,
          }))}
          value={nis}
          onChange={onSelectNis}
          className="min-w-0 flex-1"
        />
        <IconButton
          icon={ChevronRight}
          variant="quiet"
          label="Siswa Berikutnya"
          disabled={at === students.length - 1}
          onClick={() => onSelectNis(students[at + 1]!.nis)}
        />
        <span className="min-w-11 text-right text-muted text-sm tabular-nums">
          {at + 1}/{students.length}
        </span>
      </nav>
      <div className="grid items-start gap-4 lg:grid-cols-[21rem_minmax(0,1fr)]">
        <DossierHero
          student={student}
          kelas={kelas}
          place={place ?? 'Belum ada peringkat'}
          isPurged={isPurged}
          unread={unread}
          onContact={contact}
        />
        <Card id="tour-dossier-tabs" className="[&_nav]:px-0!">
          <Tabs
            // Below the bar that leads to the next child.
            className="[&>[role=tablist]]:sticky [&>[role=tablist]]:top-11 [&>[role=tablist]]:z-2 [&>[role=tablist]]:bg-card md:[&>[role=tablist]]:top-7"
            tabs={[
              { value: 'akademik', label: '1. Akademik', count: student.subjects.length },
              {
                value: 'presensi',
                label: '2. Presensi',
                count: unread.includes('attendance') ? undefined : presenceOf(student.counts).days,
              },
              { value: 'tatib', label: '3. Kedisiplinan', count: isPurged ? student.kasusCount : records },
              { value: 'ortu', label: '4. Biodata & Ortu' },
            ]}
            value={tab}
            onChange={setTab}
          >
            {Object.entries(bodies).map(([name, body]) => (
              // A tab that is left keeps its filter and page.
              <Activity key={name} mode={name === tab ? 'visible' : 'hidden'}>
                {body}
              </Activity>
            ))}
          </Tabs>
        </Card>
      </div>
    </>
  );
}
