/*
 * Lets the teacher pick a subject and then one of its classes. It holds no state: both choices
 * come from the parent and go back through the callbacks. Subject chips need more than one lesson;
 * a single subject is shown as plain text, unless it is 'Umum'.
 */
import { ChoiceChips } from '@/ui/ChoiceChips';
import { classesIn, type LessonChoice } from '../shared/lessonChoice';

interface LessonPickerProps {
  lessons: readonly LessonChoice[];
  mapel: string | undefined;
  kelas: string | undefined;
  onMapel: (mapel: string) => void;
  onKelas: (kelas: string) => void;
}

export function LessonPicker({ lessons, mapel, kelas, onMapel, onKelas }: LessonPickerProps) {
  return (
    <div className="space-y-4">
      {lessons.length > 1 && (
        <ChoiceChips
          label="MATA PELAJARAN"
          options={lessons.map(lesson => lesson.mapel)}
          value={mapel ?? null}
          onChange={onMapel}
        />
      )}
      {lessons.length === 1 && mapel !== 'Umum' && <p className="text-sm">Mapel: {mapel}</p>}
      <ChoiceChips
        label="PILIH KELAS TARGET"
        options={classesIn(lessons, mapel)}
        value={kelas ?? null}
        onChange={onKelas}
        empty="Belum ada kelas"
      />
    </div>
  );
}
