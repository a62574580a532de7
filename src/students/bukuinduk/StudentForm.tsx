/*
 * Adds a student or edits an existing one with the same set of fields. What the user touches is
 * gathered in edits, and the fields show those laid over the stored record, so saving can send the
 * changes alone. For an existing student the fields wait until the record has loaded, and saving
 * is disabled until then. Each opening starts with clean state and a number of its own, from which
 * the id of a new entry is taken.
 */
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import { classAsWritten } from '@/core/lib/classNames';
import { shrinkPhoto } from '@/core/lib/photos';
import { readSex } from '@/core/lib/students';
import { AsyncView } from '@/ui/AsyncView';
import { Checkbox } from '@/ui/Checkbox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { FileField } from '@/ui/FileField';
import { FormSection } from '@/ui/FormSection';
import { SkeletonList } from '@/ui/Skeleton';
import { SuggestField } from '@/ui/SuggestField';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { useOpening } from '../useOpening';
import { type StudentFields, saveStudent } from './mutations';
import { type ListedStudent, readHolder, studentRecord } from './queries';

interface StudentFormProps {
  idSekolah: string;
  open: boolean;
  /** Null for a new one. */
  student: ListedStudent | null;
  /** The school's, as it writes them. */
  classes: readonly string[];
  onClose: () => void;
}

/**
 * The names of those columns that accept any string, whether or not they may be null or absent as
 * well. Checkbox columns become never and drop out, so the helpers for text fields can't be given
 * one.
 */
type TextColumn = {
  [Column in keyof StudentFields]-?: string extends StudentFields[Column] ? Column : never;
}[keyof StudentFields];

/**
 * The same letters that readSex is compared with, so a stored value that it can read finds its
 * option.
 */
const SEXES = [
  { value: 'L', label: 'Laki-Laki' },
  { value: 'P', label: 'Perempuan' },
];
const FAITHS = ['Islam', 'Kristen', 'Katolik', 'Hindu', 'Buddha', 'Konghucu'];
/**
 * The constant assertion keeps the column names as literals; as plain strings they couldn't be
 * used to look up a field.
 */
const PAPERS = [
  ['berkas_kk', 'Fotokopi KK'],
  ['berkas_ijazah', 'Ijazah Terakhir'],
  ['berkas_akta', 'Akta Kelahiran'],
] as const;
/**
 * Styling only, and only while the field is filled, so the placeholder keeps its own case. The
 * value underneath stays as typed.
 */
const SHOWN_IN_CAPITALS = '[&_input:not(:placeholder-shown)]:uppercase';

/**
 * Takes the place of an id, so that "new" can be told apart from "closed", which is null.
 */
const NEW = 'baru';

/** Phones put a blank behind what they complete: no card or import would find a number with one. */
const withoutMargins = (fields: StudentFields): StudentFields =>
  Object.fromEntries(
    Object.entries(fields).map(([column, value]) => [
      column,
      typeof value === 'string' ? value.trim() : value,
    ]),
  );

const shrinkPortrait = (photo: File) => shrinkPhoto(photo, { width: 800, quality: 0.8 });

/** Adds a student, or changes one: then only what was changed is sent, so that a colleague's work on the same student stays. */
export function StudentForm({ idSekolah, open, student, classes, onClose }: StudentFormProps) {
  // A closed form also has no student, so student === null alone would turn an edit into a
  // registration while the panel closes. Being null when closed lets useLast keep the last answer,
  // and with it the right title.
  const isNew = useLast(open ? (student?.id ?? NEW) : null) === NEW;
  const record = useQuery({
    ...studentRecord(idSekolah, student?.id ?? ''),
    enabled: open && student !== null,
  });
  // Holds only the touched columns, and later becomes what is sent. Putting the stored values in
  // here would overwrite a colleague's work.
  const [edits, setEdits] = useState<StudentFields>({});
  const [photo, setPhoto] = useState<File | null>(null);
  // Who already has the typed NIS, or null if nobody is known to.
  const [holder, setHolder] = useState<string | null>(null);
  // Set by the first refused save; until then empty required fields aren't marked.
  const [isRefused, setRefused] = useState(false);
  const entryOf = useNewEntry();
  // Counts the openings. All attempts to save within one opening ask entryOf with the same number,
  // while the next opening asks with another.
  const [opening, setOpening] = useState(0);
  useOpening(open, () => {
    setOpening(opening + 1);
    setEdits({});
    setPhoto(null);
    setHolder(null);
    setRefused(false);
  });

  // Undefined for a new student and while the record is still loading; the code below takes a
  // missing one for a new student, which is why saving is disabled in the second case.
  const stored = student ? record.data : undefined;
  // Edits come last and so win over what is stored, an emptied field included.
  const values: StudentFields = { ...stored, ...edits };
  // Builds on the state as it is at that moment, so two changes made before the next render are
  // both kept.
  const set = (change: StudentFields) => setEdits(current => ({ ...current, ...change }));

  // Runs when the field is left. The student's own number needs no lookup, and for a changed one
  // the student's own id is handed along with the number. A failed lookup shows no warning and
  // doesn't hold up the form; save doesn't read the holder.
  async function checkNisTaken() {
    const nis = values.nis?.trim();
    if (!nis || nis === stored?.nis) return setHolder(null);
    setHolder(await readHolder(idSekolah, nis, stored?.id).catch(() => null));
  }

  async function save() {
    // Trimmed before the check, so a name made of blanks counts as empty.
    const form = withoutMargins(edits);
    // The check looks at the record as it would be after saving: an untouched class comes from the
    // stored one, while a cleared name is '' and is refused.
    const { nis, nama, kelas } = { ...stored, ...form };
    if (!nis || !nama || !kelas) {
      setRefused(true);
      void dialogService.fire('Data Belum Lengkap', 'Nama, NIS, dan Kelas wajib diisi!', 'warning');
      return;
    }
    // Asked after trimming, so a blank typed behind the same number isn't taken for a change.
    if (stored && nis !== stored.nis) {
      const { isConfirmed } = await dialogService.fire({
        title: 'Ubah NIS Siswa?',
        text: `Anda akan mengubah NIS dari ${stored.nis} menjadi ${nis}. Pastikan tidak ada data yang konflik.`,
        icon: 'warning',
        confirmButtonText: 'Ya, Ubah NIS',
        showCancelButton: true,
      });
      if (!isConfirmed) return;
    }
    // Only a class that was edited is brought into the school's way of writing; an untouched one
    // isn't sent at all.
    if (form.kelas) form.kelas = classAsWritten(form.kelas, classes);
    // Gets the trimmed edits, not the merged record. An error isn't caught here but passes to the
    // FormPanel that called save.
    await saveStudent(idSekolah, stored ?? null, form, photo, entryOf(opening).id);
    const text = stored ? 'Data siswa telah diperbarui.' : 'Siswa baru berhasil ditambahkan.';
    return { title: 'Berhasil', text };
  }

  // What a text field needs to be bound to a column. Null and missing values become '', so the
  // field always has a string to show.
  const text = (column: TextColumn) => ({
    value: values[column] ?? '',
    onChange: (value: string) => set({ [column]: value }),
  });
  // The mark goes as soon as something is typed, without another attempt to save.
  const needed = (column: TextColumn) => ({
    ...text(column),
    required: true,
    error: isRefused && !values[column] ? 'Wajib diisi.' : undefined,
  });
  /** Imports keep what they can't read as a date: it stays until a day is picked. */
  const day = (column: TextColumn) => {
    // '2010-07-05' is shown, while '5 Juli 2010' gives an empty field. Showing it empty doesn't
    // touch edits, so the stored text isn't sent as cleared.
    const value = values[column] ?? '';
    return { ...text(column), value: /^\d{4}-\d{2}-\d{2}$/.test(value) ? value : '' };
  };

  const form = (
    <>
      <FormSection title="Informasi Akademik" columns={3}>
        <TextField
          {...needed('nis')}
          label="NIS"
          placeholder="Nomor Induk Siswa"
          inputMode="numeric"
          autoComplete="off"
          onChange={nis => {
            // This handler replaces the one spread in from needed, so it must store the number
            // itself. The warning is dropped because it was about the number before this
            // keystroke.
            setHolder(null);
            set({ nis });
          }}
          onBlur={checkNisTaken}
          // Its line is kept, so that the fields below stay under the hand.
          error={holder ? `⚠ NIS ini sudah digunakan oleh: ${holder}` : needed('nis').error}
          hint={<span className="max-sm:hidden">{'\u00a0'}</span>}
        />
        <TextField {...text('nisn')} label="NISN" placeholder="NIS Nasional" inputMode="numeric" />
        <TextField
          {...needed('kelas')}
          label="Kelas"
          placeholder={`Contoh: ${classes[0] ?? 'X-1'}`}
          className={SHOWN_IN_CAPITALS}
        />
        <DateField {...day('tgl_masuk')} label="Tanggal Masuk" />
        <TextField
          {...text('sekolah_asal')}
          label="Sekolah Asal (Jika Mutasi)"
          placeholder="Nama Sekolah Sebelumnya"
          hint="Tanpa Tanggal Masuk, SPP dihitung sejak ia didaftarkan."
          className="lg:col-span-2"
        />
      </FormSection>
      <FormSection title="Biodata Diri">
        <TextField
          {...needed('nama')}
          label="Nama Lengkap"
          placeholder="Nama sesuai ijazah"
          className={`sm:col-span-2 ${SHOWN_IN_CAPITALS}`}
        />
        <CustomDropdown
          label="Jenis Kelamin"
          required
          options={SEXES}
          value={readSex(values.jk) ?? 'L'}
          onChange={jk => set({ jk })}
        />
        <TextField {...text('no_hp')} label="No. Telepon / WA" placeholder="08xxxx" inputMode="tel" />
        <TextField {...text('tempat_lahir')} label="Tempat Lahir" placeholder="Kota kelahiran" />
        <DateField {...day('tanggal_lahir')} label="Tanggal Lahir" />
        <TextArea
          {...text('alamat')}
          label="Alamat Domisili"
          placeholder="Jalan, RT/RW, Desa, Kecamatan"
          rows={2}
          className="sm:col-span-2"
        />
        <SuggestField
          {...text('agama')}
          label="Agama"
          hint="Siswa beragama lain tidak masuk daftar sholat."
          options={FAITHS}
        />
      </FormSection>
      <FormSection title="Informasi Orang Tua Wali">
        <TextField {...text('nama_ayah')} label="Nama Ayah Kandung" />
        <TextField {...text('pekerjaan_ayah')} label="Pekerjaan Ayah" />
        <TextField {...text('nama_ibu')} label="Nama Ibu Kandung" />
        <TextField {...text('pekerjaan_ibu')} label="Pekerjaan Ibu" />
        <TextField
          label="No. WA Orang Tua / Wali"
          placeholder="08xxxx"
          hint="Pesan dan pengingat untuk orang tua dikirim ke nomor ini."
          inputMode="tel"
          value={values.wa_ortu || values.no_telp || ''}
          // Older records hold it in either place: a number that was corrected must not live on in the other.
          onChange={phone => set({ wa_ortu: phone, no_telp: phone })}
        />
      </FormSection>
      <FormSection title="Kelengkapan Berkas Fisik (Checklist TU)" columns={3}>
        {PAPERS.map(([column, label]) => (
          <Checkbox
            key={column}
            label={label}
            checked={values[column] === true}
            onChange={isThere => set({ [column]: isThere })}
          />
        ))}
      </FormSection>
      <FormSection title="Foto Resmi Siswa" columns={1}>
        <FileField
          accept="image/*"
          aria-label="Pilih Foto"
          value={photo}
          stored={values.foto}
          onChange={setPhoto}
          shrink={shrinkPortrait}
          refusals={{ kind: 'File harus berupa gambar.' }}
        />
      </FormSection>
    </>
  );

  // Without a loaded record save would treat an existing student as new, hence disabled. A new
  // student has nothing to wait for and gets the fields at once.
  return (
    <FormPanel
      failure="Error"
      open={open}
      onClose={onClose}
      size="lg"
      title={isNew ? 'Pendaftaran Siswa Baru' : 'Edit Data Siswa'}
      action="Simpan Data"
      disabled={student !== null && !stored}
      onSave={save}
    >
      {isNew ? form : <Loaded query={record}>{form}</Loaded>}
    </FormPanel>
  );
}

/**
 * The data is left unknown because the wrapper only passes the query on and never looks into the
 * record.
 */
type RecordQuery = ReturnType<typeof useQuery<unknown>>;

/**
 * The fields are built by the caller but mounted only once the record has arrived, so nobody can
 * type into an edit form that is still empty.
 */
const Loaded = ({ query, children }: { query: RecordQuery; children: ReactNode }) => (
  <AsyncView query={query} loading={<SkeletonList rows={6} />} errorTitle="Data siswa belum bisa dimuat">
    {() => children}
  </AsyncView>
);
