/*
 * Lists the child's own data and the parents' data side by side, with a button that starts the
 * chat with the family. It keeps no state and reads nothing itself: the data comes in as student,
 * and a press on the button runs onContact. ProfilSiswa360 passes the student with the separately
 * read family row laid over it.
 */
import { MessageCircle } from 'lucide-react';
import { parentPhone, sexWord } from '@/core/lib/students';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import type { RoomStudent } from '../queries';
import { formatDateIndo } from '../roomDates';

/** The child's own data, and how to reach the family. */
export function OrtuTab({ student, onContact }: { student: RoomStudent; onContact: () => void }) {
  // An empty status reads as Aktif and a missing birthplace as a dash. The number comes from
  // parentPhone, which handleContactWhatsApp uses as well, so the number shown is picked the same
  // way as the one written to.
  return (
    <div className="grid gap-x-8 gap-y-5 xl:grid-cols-2">
      <section>
        <h3 className="text-base">Biodata Lengkap Siswa</h3>
        <Facts
          facts={[
            ['Nama Lengkap', student.nama],
            ['NIS', student.nis],
            ['NISN', student.nisn],
            ['Jenis Kelamin', sexWord(student.jk)],
            ['Status', student.status || 'Aktif'],
            [
              'Tempat, Tanggal Lahir',
              `${student.tempat_lahir || '-'}, ${formatDateIndo(student.tanggal_lahir)}`,
            ],
            ['Alamat Domisili', student.alamat],
          ]}
        />
      </section>
      <section>
        <h3 className="text-base">Data Orang Tua & Wali</h3>
        <Facts
          facts={[
            ['Nama Ayah', student.nama_ayah],
            ['Pekerjaan Ayah', student.pekerjaan_ayah],
            ['Nama Ibu', student.nama_ibu],
            ['Pekerjaan Ibu', student.pekerjaan_ibu],
            ['Nomor HP / WhatsApp', parentPhone(student)],
          ]}
        />
        <Button icon={MessageCircle} wide onClick={onContact} className="mt-3">
          Chat WhatsApp Wali Murid
        </Button>
      </section>
    </div>
  );
}
