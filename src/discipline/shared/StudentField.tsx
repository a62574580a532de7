import { useQuery } from '@tanstack/react-query';
import { X } from 'lucide-react';
import { useState } from 'react';
import { isEnrolled } from '@/core/lib/students';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Field } from '@/ui/Field';
import { IconButton } from '@/ui/IconButton';
import { Person } from '@/ui/Person';
import { SearchField } from '@/ui/SearchField';
import { SkeletonRows } from '@/ui/Skeleton';
import { type RollStudent, searchStudents } from './roll';

const LEAST_LETTERS = 3;

export type ChosenStudent = RollStudent & { foto?: string | null; status?: string };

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
  label,
  placeholder = 'Ketik nama atau NIS...',
  student,
  onChoose,
  delay = 500,
  limit = 10,
  required,
}: StudentFieldProps) {
  const [text, setText] = useState('');
  const wanted = text.trim();
  const missing = LEAST_LETTERS - wanted.length;
  const found = useQuery({
    queryKey: ['tatib_cari_siswa', idSekolah, wanted, limit],
    queryFn: ({ signal }): Promise<ChosenStudent[]> => searchStudents(idSekolah, wanted, limit, signal),
    networkMode: 'always',
    retry: false,
    enabled: !student && missing <= 0,
  });
  if (student)
    return (
      <Field label={label} required={required}>
        <div className="flex items-center gap-1 rounded-control border border-accent-line bg-accent-soft py-2 pr-1 pl-3">
          <Person
            name={student.nama}
            photo={student.foto}
            note={`${student.kelas ?? '-'} · ${student.nis}`}
            className="flex-1"
          />
          <IconButton
            icon={X}
            label="Ganti Siswa"
            onClick={() => {
              setText('');
              onChoose(null);
            }}
          />
        </div>
      </Field>
    );
  return (
    <Field
      label={label}
      required={required}
      hint={wanted && missing > 0 ? `Ketik ${missing} huruf lagi untuk mencari...` : undefined}
    >
      <SearchField value={text} onChange={setText} placeholder={placeholder} delay={delay} />
      {missing <= 0 && (
        <div className="mt-2 max-h-80 overflow-y-auto rounded-control border border-line">
          <AsyncView
            query={found}
            loading={<SkeletonRows rows={3} />}
            errorTitle="Pencarian belum berhasil"
            empty={<p className="px-3 py-4 text-muted text-sm">Siswa tidak ditemukan.</p>}
          >
            {hits =>
              hits.map(hit => (
                <Person
                  key={hit.nis}
                  name={hit.nama}
                  photo={hit.foto}
                  note={`${hit.kelas ?? '-'} · ${hit.nis}`}
                  side={isEnrolled(hit.status) ? undefined : <Badge>{hit.status}</Badge>}
                  onClick={() => {
                    setText('');
                    onChoose(hit);
                  }}
                  className="px-3 py-2"
                />
              ))
            }
          </AsyncView>
        </div>
      )}
    </Field>
  );
}
