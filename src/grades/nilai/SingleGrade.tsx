/*
 * Records one score for one student. First a search by name or student number picks the student;
 * then a form takes subject, evaluation and score and saves a single row through the grade book's
 * saver. After a successful save the student is cleared, which brings the search back with the
 * cursor in it, ready for the next one. Student and evaluation name belong to the parent, while
 * the score lives only here.
 */
import { X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { findStudents, type StudentHit } from '@/core/backend/personSearch';
import { useClassIn } from '@/lessons/shared/periodRoll';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { IconButton } from '@/ui/IconButton';
import { NumberField } from '@/ui/NumberField';
import { Person } from '@/ui/Person';
import { SuggestField } from '@/ui/SuggestField';
import { gradeStamp } from '../shared/gradeRows';
import { kkmForClass } from '../shared/kkm';
import { EvaluationName } from './EvaluationName';
import { refuseUnnamed } from './saveGrid';
import type { GradeBook } from './useGradeBook';
import { refuseToWatcher } from './useGradeSaver';

/**
 * Counted after trimming, so two letters and a space do not start a search.
 */
const FEWEST_LETTERS = 3;
const MOST_HITS = 10;

/**
 * The keys double as the states of the search; null stands for nothing to say, either before a
 * search or after one with hits.
 */
const ANSWERS = {
  busy: 'Mencari data...',
  none: 'Siswa tidak ditemukan',
  failed: 'Data siswa belum bisa dicari.',
};

interface StudentSearchProps {
  book: GradeBook;
  /** The hand is still on the keys: the next name can follow at once. */
  autoFocus: boolean;
  onPick: (student: StudentHit) => void;
}

function StudentSearch({ book, autoFocus, onPick }: StudentSearchProps) {
  const [text, setText] = useState('');
  const [answer, setAnswer] = useState<keyof typeof ANSWERS | null>(null);
  // The suggestion field gives back only a student number, so the full records of the last search
  // are kept here to look the student up. A ref is enough, as nothing on screen is drawn from it.
  const hits = useRef<StudentHit[]>([]);
  const frame = useRef<HTMLDivElement>(null);
  // The field is reached through its surrounding element, since the focus is set from outside
  // SuggestField.
  useEffect(() => {
    if (autoFocus) frame.current?.querySelector('input')?.focus();
  }, [autoFocus]);

  // Returns suggestions and sets the hint as it goes. The old hits are dropped first, so that a
  // pick cannot land on a student from an earlier search. Text that is too short and a missing
  // connection both end with an empty list before any request is made.
  async function find(typed: string, signal: AbortSignal) {
    hits.current = [];
    if (typed.trim().length < FEWEST_LETTERS) return [];
    if (!navigator.onLine) {
      const advice =
        'Pencarian manual dinonaktifkan saat offline. Silakan gunakan tab "Mode Kelas" untuk menginput nilai.';
      void dialogService.fire('Mode Offline', advice, 'info');
      return [];
    }
    setAnswer('busy');
    // The search covers only classes the teacher has lessons in. A class taught in two subjects
    // would appear twice without the Set.
    const classes = [...new Set(book.lessons.flatMap(({ kelas }) => kelas))];
    try {
      const found = await findStudents(book.scope.id_sekolah, typed, { signal, limit: MOST_HITS, classes });
      // An aborted search has been overtaken, so it must not replace the hits or the hint of the
      // newer one. The catch below keeps silent about it for the same reason.
      if (signal.aborted) return [];
      hits.current = found;
      setAnswer(found.length > 0 ? null : 'none');
      return found.map(({ nis, nama, kelas }) => ({
        value: nis,
        label: nama,
        note: `NIS: ${nis} · ${kelas}`,
      }));
    } catch (error) {
      if (!signal.aborted) {
        console.error('Gagal mencari siswa:', error);
        setAnswer('failed');
      }
      return [];
    }
  }

  return (
    <div ref={frame}>
      <SuggestField
        aria-label="Cari siswa"
        placeholder="Ketik Nama atau NIS Siswa..."
        value={text}
        onChange={next => {
          setText(next);
          // The hint belonged to the former text and would be wrong for the new one.
          setAnswer(null);
        }}
        find={find}
        onPick={nis => {
          const student = hits.current.find(hit => hit.nis === nis);
          if (student) onPick(student);
        }}
        hint={answer && ANSWERS[answer]}
      />
    </div>
  );
}

interface SingleGradeProps {
  book: GradeBook;
  student: StudentHit | null;
  onStudent: (student: StudentHit | null) => void;
  jenis: string;
  onJenis: (jenis: string) => void;
}

/** One score for one student: a test that was sat later, a notebook handed in at the desk. */
export function SingleGrade({ book, student, onStudent, jenis, onJenis }: SingleGradeProps) {
  const [score, setScore] = useState<number | null>(null);
  const [isNext, setNext] = useState(false);
  // Stays undefined until the student's class in the chosen period is known. Until then the button
  // shows as busy and saving is refused.
  const kelas = useClassIn(book.scope.id_sekolah, book.period, student);
  // Only subjects taught to the student's class are offered, plus those given to "Semua". While
  // the class is unknown, all of the teacher's subjects are listed.
  const subjects = book.lessons
    .filter(lesson => !kelas || lesson.kelas.includes(kelas) || lesson.kelas.includes('Semua'))
    .map(({ mapel }) => mapel);
  // The book's subject is kept if it is on offer, otherwise the first one steps in. With IPA and
  // IPS on offer, IPS stays IPS, but Matematika becomes IPA; with no subjects the result is an
  // empty string.
  const mapel = subjects.find(name => name === book.scope.mapel) ?? subjects[0] ?? '';
  const kkm = kkmForClass(kelas, book.teacher.kkm_map, mapel);

  async function saveSingleGrade() {
    // Pressing Enter submits the form as well, so the busy and unknown-class cases are checked
    // here and not only shown on the button.
    if (!student || kelas === undefined || book.saver.isSaving || refuseToWatcher(book.isReadOnly)) return;
    // The field says so.
    if (score !== null && (score < 0 || score > 100)) return;
    const name = book.names.spelled(jenis);
    // The score is compared with null because 0 is a valid score and must pass.
    if (refuseUnnamed(mapel, name !== '' && score !== null, 'Harap isi Jenis Evaluasi dan Skor')) return;
    const { nis, nama } = student;
    const { tahun_ajaran, semester } = book.scope;
    const row = {
      ...gradeStamp(book.teacher),
      nis,
      nama,
      kelas,
      mapel,
      jenis: name,
      skor: score,
      tahun_ajaran,
      semester,
    };
    // After a failed save everything stays as typed, so it can be sent again. Only success clears
    // the score, asks the next search to take the focus and lets go of the student.
    if (!(await book.saver.save([row]))) return;
    setScore(null);
    setNext(true);
    onStudent(null);
  }

  if (!student)
    return (
      <Card className="max-w-120">
        <StudentSearch
          book={book}
          autoFocus={isNext}
          onPick={hit => {
            // Changing the student with the X leaves the score in place, so it is cleared here
            // before it could be given to somebody else.
            setScore(null);
            onStudent(hit);
          }}
        />
      </Card>
    );
  return (
    <Card className="max-w-120">
      <form
        className="space-y-4"
        onSubmit={event => {
          event.preventDefault();
          void saveSingleGrade();
        }}
      >
        <div className="flex items-center gap-2">
          <div className="min-w-0 flex-1">
            <p className="mb-1.5 font-medium text-muted text-xs">Target Siswa</p>
            <Person name={student.nama} photo={student.foto} note={`NIS: ${student.nis} · ${kelas ?? '-'}`} />
          </div>
          <IconButton icon={X} label="Ganti siswa" onClick={() => onStudent(null)} />
        </div>
        <CustomDropdown
          label="Mapel"
          placeholder="-- Pilih Mapel --"
          options={subjects}
          value={mapel || null}
          onChange={book.setMapel}
        />
        <EvaluationName
          label="Jenis Evaluasi"
          value={jenis}
          onChange={onJenis}
          names={book.names}
          onPick={onJenis}
        />
        <NumberField
          label="Skor (0-100)"
          placeholder="0 - 100"
          whole="part"
          min={0}
          max={100}
          autoFocus
          value={score}
          onChange={setScore}
          hint={
            score !== null && score < kkm ? (
              <span className="text-trouble">Di bawah KKM {kkm}</span>
            ) : undefined
          }
        />
        <Button
          type="submit"
          variant="primary"
          size="lg"
          wide
          busy={book.saver.isSaving || kelas === undefined}
        >
          Simpan Nilai Siswa
        </Button>
      </form>
    </Card>
  );
}
