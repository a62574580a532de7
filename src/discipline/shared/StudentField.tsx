/*
 * A search field for picking one student. The typed text lives here and drives the query, while
 * the chosen student belongs to the parent and changes through `onChoose`. `PersonField` draws the
 * field and receives the whole query as `found`.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { isEnrolled } from '@/core/lib/students';
import { Badge } from '@/ui/Badge';
import { LEAST_LETTERS, PersonField } from '@/ui/PersonField';
import { type RollStudent, searchStudents } from './roll';

export type ChosenStudent = RollStudent & { foto?: string | null };

interface StudentFieldProps {
  idSekolah: string;
  label: string;
  placeholder?: string;
  student: ChosenStudent | null;
  onChoose: (student: ChosenStudent | null) => void;
  /** Milliseconds of pause before the school is asked. */
  delay?: number;
  limit?: number;
  required?: boolean;
}

/** One student, found by a few letters of the name or number. Whoever has left the school is found too, and marked. */
export function StudentField({
  idSekolah,
  placeholder = 'Ketik nama atau NIS...',
  student,
  onChoose,
  delay = 500,
  limit = 10,
  ...field
}: StudentFieldProps) {
  const [text, setText] = useState('');
  // Spaces at the ends count neither towards the least length nor in the query key, so "ani "
  // reuses the answer for "ani".
  const wanted = text.trim();
  // Rests while a student is chosen or the text is too short. School and limit belong in the key
  // because both change the answer.
  const found = useQuery({
    queryKey: ['tatib_cari_siswa', idSekolah, wanted, limit],
    queryFn: ({ signal }): Promise<ChosenStudent[]> => searchStudents(idSekolah, wanted, limit, signal),
    networkMode: 'always',
    retry: false,
    enabled: !student && wanted.length >= LEAST_LETTERS,
  });
  return (
    <PersonField
      {...field}
      placeholder={placeholder}
      delay={delay}
      value={student}
      onChange={onChoose}
      text={text}
      onText={setText}
      found={found}
      show={({ nis, nama, foto, kelas, status }) => ({
        key: nis,
        name: nama,
        photo: foto,
        note: `${kelas ?? '-'} · ${nis}`,
        side: isEnrolled(status) ? undefined : <Badge>{status}</Badge>,
      })}
    />
  );
}
