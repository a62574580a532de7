/*
 * Collects a counselling note for one student and stores it as a record in that student's case.
 * The choice and text fields are drawn from two tables whose keys name the properties of a single
 * details object, so one change function serves them all. On saving, the form first asks which
 * case the note belongs to, then writes it, then refreshes the counselling data. That answer is
 * kept for further attempts and dropped when another student is chosen.
 */
import { useRef, useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CustomDateTimePicker } from '@/core/widgets/CustomDateTimePicker';
import { writeMoment } from '@/core/widgets/moment';
import { Notice } from '@/ui/Notice';
import { SuggestField } from '@/ui/SuggestField';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { type ChosenStudent, StudentField } from '../shared/StudentField';
import { bkApi, type CounsellingNoteDetails, type NoteTarget, refreshCounselling } from './bkApi';

/**
 * Suggestions only: the field also takes typed text. The keys must be names of note details, and
 * "as const" keeps them exact, so a misspelt one fails the type check.
 */
const SERVICES = [
  {
    key: 'komponenProgram',
    label: 'Komponen Program',
    options: ['Layanan Dasar', 'Layanan Peminatan/Perencanaan Individual', 'Layanan Responsif'],
  },
  { key: 'bidangLayanan', label: 'Bidang Layanan', options: ['Pribadi', 'Sosial', 'Belajar', 'Karir'] },
  {
    key: 'bentukLayanan',
    label: 'Bentuk Layanan',
    options: [
      'Konseling Individual',
      'Konseling Kelompok',
      'Bimbingan Kelompok',
      'Bimbingan Klasikal',
      'Bimbingan Lintas Kelas',
      'Kolaborasi',
      'Alih Tangan Kasus',
      'Kunjungan Rumah',
      'Layanan Advokasi',
      'Konferensi Kasus',
    ],
  },
] as const;

/**
 * The long texts, bound to the details by key in the same way.
 */
const TEXTS = [
  {
    key: 'kondisi',
    label: 'Kondisi/Permasalahan Konseli',
    placeholder: 'Jelaskan kondisi atau permasalahan secara detail...',
  },
  {
    key: 'hasil',
    label: 'Hasil yang Ingin Dicapai',
    placeholder: 'Jelaskan target atau hasil yang diharapkan...',
  },
  {
    key: 'tindakLanjut',
    label: 'Tindak Lanjut',
    placeholder: 'Langkah apa yang akan dilakukan selanjutnya...',
  },
] as const;

/**
 * Only the place starts filled in. The other fields begin blank and have to be completed, because
 * saving refuses any blank detail.
 */
const EMPTY: CounsellingNoteDetails = {
  tempat: 'Ruang BK',
  komponenProgram: '',
  bidangLayanan: '',
  bentukLayanan: '',
  kondisi: '',
  hasil: '',
  tindakLanjut: '',
};

interface BKSesiFormModalProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  currentUser: SessionUser;
}

/** Writes down a counselling that took place. What was typed during a talk stays until it is stored. */
export function BKSesiFormModal({ isOpen, onClose, idSekolah, currentUser }: BKSesiFormModalProps) {
  const [student, setStudent] = useState<ChosenStudent | null>(null);
  // Passed as a function so that the clock is read once per mount, not on each render. As the
  // frame mounts a new form for every opening, this is the time at which it was opened.
  const [tanggal, setTanggal] = useState(() => writeMoment(new Date(), true));
  const [details, setDetails] = useState(EMPTY);
  const [problem, setProblem] = useState('');
  // A ref, not state: nothing on screen depends on it, and a second attempt must see it at once.
  const target = useRef<NoteTarget>(null);
  // Builds on the current details, not on those of the render, so two changes in quick succession
  // don't undo each other.
  const change = (key: keyof CounsellingNoteDetails) => (value: string) =>
    setDetails(current => ({ ...current, [key]: value }));

  // Returns the success message, or nothing if the input is incomplete. Errors from the calls
  // aren't caught here; they go on to the panel.
  async function handleSaveKonselingCepat() {
    if (!student) return;
    // Spaces alone count as blank, so a field that merely looks filled is refused. The button
    // itself only checks for a student.
    if (!tanggal || Object.values(details).some(value => !value.trim())) {
      setProblem('Lengkapi tanggal dan semua isian sebelum menyimpan.');
      return;
    }
    setProblem('');
    // Asked once per student. If the save fails or its answer is lost, the next attempt reuses the
    // same target and so writes to the same record; a new target could leave the talk stored
    // twice.
    target.current ??= await bkApi.noteTarget(student.nis, idSekolah);
    const guruBkId = currentUser.username || 'guru_bk';
    await bkApi.createKonselingCepat(
      { ...details, idSekolah, siswaId: student.nis, guruBkId, tanggal },
      target.current,
    );
    // Comes after the write, so that what is loaded again already contains the note.
    refreshCounselling(idSekolah);
    return { title: 'Berhasil!', text: 'Catatan bimbingan berhasil ditambahkan.' };
  }

  return (
    <FormPanel
      open={isOpen}
      onClose={onClose}
      size="lg"
      closesByButton
      title="Catat Konseling Harian"
      note="Isi detail lengkap sesi konseling"
      onSave={handleSaveKonselingCepat}
      reason={message => message || 'Terjadi kesalahan saat menyimpan data.'}
      action="Simpan Rekam"
      disabled={!student}
    >
      <div className="grid gap-x-6 gap-y-4 sm:grid-cols-2">
        <div className="space-y-4">
          <StudentField
            idSekolah={idSekolah}
            label="Kelas dan Nama Konseli"
            placeholder="Ketik min. 3 huruf nama/NIS siswa..."
            delay={300}
            limit={5}
            required
            student={student}
            onChoose={next => {
              // The target belongs to the previous student. Kept, it would put this note into
              // someone else's case.
              target.current = null;
              setStudent(next);
            }}
          />
          <CustomDateTimePicker label="Hari, Tanggal & Jam" required value={tanggal} onChange={setTanggal} />
          <TextField
            label="Tempat Konseling"
            required
            placeholder="Ketik tempat..."
            preset
            value={details.tempat}
            onChange={change('tempat')}
          />
          <TextField
            label="Nama Konselor"
            readOnly
            value={currentUser.nama || currentUser.username || 'Guru BK'}
          />
          {SERVICES.map(({ key, label, options }) => (
            <SuggestField
              key={key}
              label={label}
              required
              placeholder="Pilih atau ketik manual..."
              options={options}
              value={details[key]}
              onChange={change(key)}
            />
          ))}
        </div>
        <div className="space-y-4">
          {TEXTS.map(({ key, label, placeholder }) => (
            <TextArea
              key={key}
              label={label}
              required
              placeholder={placeholder}
              value={details[key]}
              onChange={change(key)}
            />
          ))}
          {problem && <Notice tone="trouble">{problem}</Notice>}
        </div>
      </div>
    </FormPanel>
  );
}
