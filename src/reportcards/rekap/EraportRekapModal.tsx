/*
 * Shows one student's recap for one semester as a form and stores what was edited in it. While the
 * dialog is open, a single query reads the stored recap, the absences from the lessons and the
 * marks, and turns them into a filled form and an average. Edits are kept apart from that loaded
 * form as a partial set of fields, and each render lays them over it. The two tabs hold no state:
 * they get the merged form and report changed fields upwards. On saving, the loaded form and the
 * merged one both go to `saveRecap`, which needs the pair to tell what was changed here.
 */
import { useQuery } from '@tanstack/react-query';
import { Plus, RefreshCw, Save, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { KehadiranRapor } from '@/grades/shared/eraportUtils';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { CountField } from '@/ui/CountField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Disclosure } from '@/ui/Disclosure';
import { FormSection } from '@/ui/FormSection';
import { IconButton } from '@/ui/IconButton';
import { showDecimals } from '@/ui/numbers';
import { SkeletonList } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { readRecaps, readScores } from '../periodReads';
import { saveRecap } from '../recaps';
import type { Kurikulum } from '../reportSettings';
import type { ListedStudent } from '../rules/classStats';
import { roundTo } from '../rules/means';
import { type Ekskul, type Prestasi, type RecapForm, recapForm, reportAverage } from '../rules/recap';
import { fetchKehadiranRapor } from './raporReads';

/**
 * `bobotConfig` goes unparsed into the average, and `kelas` of the student is written into the
 * stored row as the class of that time.
 */
interface EraportRekapModalProps {
  isOpen: boolean;
  onClose: () => void;
  student: Pick<ListedStudent, 'nis' | 'nama' | 'kelas'>;
  user: SessionUser;
  selectedSemester: string;
  selectedTahun: string;
  kurikulum?: Kurikulum;
  bobotConfig: unknown;
}

/** What a student's report card says beside the grades: absences, notes, activities, conduct, the year's decision. */
export function EraportRekapModal(props: EraportRekapModalProps) {
  const { isOpen, onClose, student, user, selectedSemester, selectedTahun, bobotConfig } = props;
  // The default applies to the query key as well as to the average, so leaving the curriculum out
  // and passing 'MERDEKA' share one query.
  const { kurikulum = 'MERDEKA' } = props;
  const { nis, nama } = student;
  // Built anew on every render, which does not make the query run again: query keys are compared
  // by content, not by identity. The same object serves the reads and the save, so both concern
  // one school, semester and year.
  const period = {
    idSekolah: user.id_sekolah,
    semester: selectedSemester,
    tahunAjaran: selectedTahun,
  };
  // The key holds all that the result depends on, the curriculum and weights included, because the
  // average is worked out inside the query. With both times at 0 a result counts as old at once
  // and is dropped when nothing uses it, so opening the form again reads again.
  const loaded = useQuery({
    // Named a preview so that no device keeps it: an old copy would be stored over what others wrote meanwhile.
    queryKey: ['rekap_rapor_preview', period, nis, kurikulum, bobotConfig],
    // The three reads run side by side, and if one fails the whole query fails. A form filled from
    // half of them could otherwise be saved as if it were complete.
    queryFn: async () => {
      const [recaps, absences, scores] = await Promise.all([
        readRecaps(period, [nis]),
        fetchKehadiranRapor(period.idSekolah, nis, selectedSemester, selectedTahun),
        readScores(period, [nis]),
      ]);
      // Undefined for a student without a stored recap; `recapForm` then fills the form without
      // one. A computed average of 0 gives way to the stored one, and to 0 if there is none. As
      // for rounding: 84.446 in one step gives 84.4, but by way of 84.45 it would become 84.5.
      const recap = recaps.get(nis);
      const averageTo = (decimals: number) =>
        reportAverage(scores.get(nis), kurikulum, bobotConfig, decimals) || (recap?.rata_rata ?? 0);
      // Rounded twice, it would differ from the one on all other screens.
      return { form: recapForm(recap, absences), absences, average: averageTo(2), shown: averageTo(1) };
    },
    staleTime: 0,
    gcTime: 0,
    enabled: isOpen,
  });
  // Holds the edited fields and nothing else. If the query reads again, untouched fields follow
  // the new data while edited ones keep what was typed.
  const [changes, setChanges] = useState<Partial<RecapForm>>({});
  // Kept here and not in the parts, as is `changes`: switching tabs unmounts one part, and what
  // was typed there must outlast it.
  const [tab, setTab] = useState<'akademik' | 'karakter'>('akademik');

  // A refusal or a failed write is not caught here, so it rejects this promise and reaches
  // `FormPanel` through `onSave`. The returned message is thus reached after a successful save.
  async function save() {
    if (!loaded.data) return;
    // The average with two decimals is the one to store; `shown`, with one, is for the title.
    const { form, average: rataRata } = loaded.data;
    // The order of the two forms matters: first the one that was loaded, then the one with the
    // edits. Say `sakit` was loaded as 2, somebody else has since stored 3, and `izin` was set to
    // 1 here. The change is `izin` alone, so the row ends up with `sakit` 3 and `izin` 1.
    await saveRecap(period, user.nama, { student, rataRata }, form, { ...form, ...changes });
    return { title: 'Tersimpan', text: 'Rekap kehadiran & catatan rapor berhasil disimpan.', timer: 1800 };
  }

  // Stays 0 while loading and for a student without any average, and the title then leaves the
  // average out. The title rounds once more because the stored average, used as a fallback, comes
  // with its own decimals.
  const average = loaded.data?.shown ?? 0;
  return (
    <FormPanel
      open={isOpen}
      onClose={onClose}
      size="lg"
      title="Input Rekapitulasi Rapor"
      note={`NIS: ${nis} • ${nama}${average > 0 ? ` • Rata-rata Rapor: ${showDecimals(roundTo(average, 1))}` : ''}`}
      onSave={save}
      failure="Gagal Menyimpan Rekap"
      action="Simpan Rekapitulasi"
      icon={Save}
      disabled={!loaded.data}
    >
      <AsyncView
        query={loaded}
        loading={<SkeletonList rows={6} />}
        errorTitle="Rekap siswa belum bisa dimuat"
      >
        {({ absences, form }) => {
          // The edits must be spread last, or the loaded values would cover them.
          const current = { ...form, ...changes };
          // Builds on the `changes` of this render, so a handler has to pass all its fields in one
          // call: of two calls in a row, the second would drop the first. The merge is shallow, so
          // a list is replaced whole.
          const change = (more: Partial<RecapForm>) => setChanges({ ...changes, ...more });
          return (
            <Tabs
              value={tab}
              onChange={setTab}
              tabs={[
                { value: 'akademik', label: 'Akademik & Kehadiran' },
                { value: 'karakter', label: 'Karakter & Keputusan' },
              ]}
            >
              {tab === 'akademik' ? (
                <Academic form={current} absences={absences} onChange={change} />
              ) : (
                <Character form={current} isYearEnd={selectedSemester === 'Genap'} onChange={change} />
              )}
            </Tabs>
          );
        }}
      </AsyncView>
    </FormPanel>
  );
}

/**
 * The contract of both tabs: `form` is the merged state to display, and `onChange` takes just the
 * fields that differ, with lists in full.
 */
interface PartProps {
  form: RecapForm;
  onChange: (changes: Partial<RecapForm>) => void;
}

/**
 * Each key names a field both in the form and in the lessons' absences, which lets one list drive
 * the count fields and the comparison of the two. `as const` keeps the keys literal, so that
 * indexing with them type-checks.
 */
const ABSENCES = [
  ['sakit', 'Sakit (Hari)'],
  ['izin', 'Izin (Hari)'],
  ['alpha', 'Tanpa Keterangan'],
] as const;

/**
 * The letter is what the recap keeps; the label is for display. A new activity starts with 'B', so
 * that value has to remain in this list.
 */
const PREDICATES = [
  { value: 'A', label: 'A (Sangat Baik)' },
  { value: 'B', label: 'B (Baik)' },
  { value: 'C', label: 'C (Cukup)' },
  { value: 'D', label: 'D (Kurang)' },
];

/** A copy of a list with one entry changed, or without it. */
const changed = <T,>(list: readonly T[], at: number, change: Partial<T>): T[] =>
  list.map((entry, index) => (index === at ? { ...entry, ...change } : entry));
/**
 * Goes by place, not by content, so of two equal entries just the chosen one leaves: place 1 of
 * [a, b, a] gives [a, a]. The list passed in is left untouched, as React state requires.
 */
const without = <T,>(list: readonly T[], at: number): T[] => list.filter((_, index) => index !== at);

/** What the lessons say of the child's absences, and the offer to take it over. */
function LessonAbsences({ form, absences, onChange }: PartProps & { absences: KehadiranRapor }) {
  // These are the lessons' counts, not those of the form. The button passes all three in one
  // `onChange`, which changes the form but stores nothing until it is saved.
  const { sakit, izin, alpha, waliKelasNotes: notes } = absences;
  // One differing count is enough for the notice: lessons at 2/1/0 against a form at 2/0/0 show
  // it. After the button is pressed the counts agree and it disappears. The notes below are for
  // reading and never enter the form.
  return (
    <>
      {ABSENCES.some(([key]) => form[key] !== absences[key]) && (
        <p className="text-attention text-sm">Presensi pelajaran sekarang mencatat angka lain.</p>
      )}
      <Button
        size="sm"
        icon={RefreshCw}
        className="justify-self-start"
        title="Terapkan hitungan otomatis per tanggal unik (Sakit > Izin > Alpha, Terlambat dihitung Hadir)"
        onClick={() => onChange({ sakit, izin, alpha })}
      >
        Sinkron Absensi ({sakit}S / {izin}I / {alpha}A)
      </Button>
      {notes.length > 0 && (
        <Disclosure
          title="Info Internal Wali Kelas (Tidak Dicetak di Rapor)"
          side={<Badge>{notes.length} catatan</Badge>}
        >
          <p className="text-muted text-sm">
            Hari dengan status Hadir/Terlambat tidak dihitung absen di rapor. Hari dengan status berbeda antar
            guru otomatis diprioritaskan Sakit &gt; Izin &gt; Alpha.
          </p>
          <ul className="mt-2 max-h-40 space-y-1 overflow-y-auto text-sm">
            {notes.map(({ tanggal, kategori, ringkasan }) => (
              <li key={`${tanggal} ${kategori}`}>
                <b className="tabular-nums">{tanggal}</b> {ringkasan}
              </li>
            ))}
          </ul>
        </Disclosure>
      )}
    </>
  );
}

/**
 * Without lesson absences the counts can still be typed in; just the comparison and the button to
 * take them over are left out.
 */
function Academic({ form, absences, onChange }: PartProps & { absences: KehadiranRapor | undefined }) {
  const { ekskul_list, prestasi_list } = form;
  // Hands back the whole list with one entry replaced, since the parent would otherwise overwrite
  // the list with a fragment. With two activities, a new name at place 1 returns both, the first
  // unchanged.
  const changeEkskul = (at: number, change: Partial<Ekskul>) =>
    onChange({ ekskul_list: changed(ekskul_list, at, change) });
  const changePrestasi = (at: number, change: Partial<Prestasi>) =>
    onChange({ prestasi_list: changed(prestasi_list, at, change) });
  // The last activity has no delete button, whereas achievements may be removed down to none.
  // Places can serve as keys because the fields take their values from `form`: after a removal,
  // the following entries move up with their text.
  return (
    <div className="grid gap-x-8 lg:grid-cols-2 lg:items-start">
      <div className="max-lg:pb-6">
        <FormSection title="Ketidakhadiran (Per Hari • Prioritas S > I > A)" columns={1}>
          <div className="grid grid-cols-3 items-end gap-3">
            {ABSENCES.map(([key, label]) => (
              <CountField
                key={key}
                label={label}
                min={0}
                value={form[key]}
                onChange={count => onChange({ [key]: count })}
              />
            ))}
          </div>
          {absences && <LessonAbsences form={form} absences={absences} onChange={onChange} />}
        </FormSection>
        <FormSection title="Catatan Wali Kelas (Terpisah PTS & Semester)" columns={1}>
          <TextArea
            label="Catatan Rapor PTS / STS"
            rows={2}
            placeholder="Catatan kemajuan tengah semester (kosongkan untuk narasi otomatis)..."
            value={form.catatan_pts}
            onChange={catatan_pts => onChange({ catatan_pts })}
          />
          <TextArea
            label="Catatan Rapor Akhir Semester"
            rows={2}
            placeholder="Catatan evaluasi akhir semester & motivasi (kosongkan untuk narasi otomatis)..."
            value={form.catatan_semester}
            onChange={catatan_semester => onChange({ catatan_semester })}
          />
        </FormSection>
      </div>
      <div>
        <FormSection
          title={`Ekstrakurikuler (${ekskul_list.length})`}
          columns={1}
          actions={
            <Button
              size="sm"
              icon={Plus}
              onClick={() =>
                onChange({ ekskul_list: [...ekskul_list, { nama: '', predikat: 'B', keterangan: '' }] })
              }
            >
              Tambah Ekskul
            </Button>
          }
        >
          {ekskul_list.map((entry, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: activities are told apart by their place alone
            <div key={at} className="flex flex-wrap gap-2 rounded-card border border-line p-3">
              <TextField
                aria-label={`Nama ekskul ${at + 1}`}
                placeholder={`Nama Ekskul ${at + 1} (mis. Pramuka, PMR, Futsal)`}
                value={entry.nama}
                onChange={nama => changeEkskul(at, { nama })}
                className="flex-1"
              />
              <CustomDropdown
                aria-label={`Predikat ekskul ${at + 1}`}
                options={PREDICATES}
                value={entry.predikat}
                onChange={predikat => changeEkskul(at, { predikat })}
                className="w-36 shrink-0"
              />
              <TextField
                aria-label={`Keterangan ekskul ${at + 1}`}
                placeholder="Keterangan capaian ekskul (opsional, mis. Aktif dalam latihan baris-berbaris)"
                value={entry.keterangan}
                onChange={keterangan => changeEkskul(at, { keterangan })}
                className="order-last basis-full"
              />
              {ekskul_list.length > 1 && (
                <IconButton
                  icon={Trash2}
                  label="Hapus ekskul"
                  variant="danger"
                  onClick={() => onChange({ ekskul_list: without(ekskul_list, at) })}
                />
              )}
            </div>
          ))}
        </FormSection>
        <FormSection
          title={`Prestasi Siswa (${prestasi_list.length})`}
          columns={1}
          actions={
            <Button
              size="sm"
              icon={Plus}
              onClick={() => onChange({ prestasi_list: [...prestasi_list, { jenis: '', keterangan: '' }] })}
            >
              Tambah Prestasi
            </Button>
          }
        >
          {prestasi_list.length === 0 && (
            <p className="text-muted text-sm">
              Belum ada catatan prestasi. Klik "Tambah Prestasi" jika siswa meraih penghargaan/lomba.
            </p>
          )}
          {prestasi_list.map((entry, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: achievements are told apart by their place alone
            <div key={at} className="flex flex-wrap gap-2">
              <TextField
                aria-label={`Jenis prestasi ${at + 1}`}
                placeholder="Jenis (mis. Akademik / Olahraga)"
                value={entry.jenis}
                onChange={jenis => changePrestasi(at, { jenis })}
                className="flex-1"
              />
              <TextField
                aria-label={`Keterangan prestasi ${at + 1}`}
                placeholder="Keterangan (mis. Juara 1 Olimpiade Matematika Kab.)"
                value={entry.keterangan}
                onChange={keterangan => changePrestasi(at, { keterangan })}
                className="order-last basis-full"
              />
              <IconButton
                icon={Trash2}
                label="Hapus prestasi"
                variant="danger"
                onClick={() => onChange({ prestasi_list: without(prestasi_list, at) })}
              />
            </div>
          ))}
        </FormSection>
      </div>
    </div>
  );
}

const ATTITUDES = ['Sangat Baik', 'Baik', 'Cukup', 'Kurang'];
/**
 * The empty value stands for no decision, and `storedEntries` relies on its being falsy: such a
 * recap is not listed among those already decided.
 */
const DECISIONS = [
  { value: '', label: 'Belum diputuskan' },
  'Naik Kelas',
  'Tinggal Kelas',
  { value: 'Lulus', label: 'Lulus (Untuk Kelas Akhir)' },
] as const;

/**
 * Outside the year's end the decision is hidden but not cleared. A stored one stays in the loaded
 * form, does not count as a change, and so survives saving.
 */
function Character({ form, isYearEnd, onChange }: PartProps & { isYearEnd: boolean }) {
  // Conduct and the profile notes are shown under either curriculum; the semester alone decides
  // what is hidden here.
  return (
    <>
      <FormSection title="Nilai Sikap (Kurikulum 2013)">
        <CustomDropdown
          label="Sikap Spiritual"
          options={ATTITUDES}
          value={form.sikap_spiritual}
          onChange={sikap_spiritual => onChange({ sikap_spiritual })}
        />
        <CustomDropdown
          label="Sikap Sosial"
          options={ATTITUDES}
          value={form.sikap_sosial}
          onChange={sikap_sosial => onChange({ sikap_sosial })}
        />
      </FormSection>
      <FormSection title="Profil Pelajar Pancasila (IKM)" columns={1}>
        <TextArea
          aria-label="Profil Pelajar Pancasila"
          rows={3}
          placeholder="Deskripsi ringkas pencapaian P5 siswa..."
          value={form.p5_notes}
          onChange={p5_notes => onChange({ p5_notes })}
        />
      </FormSection>
      {isYearEnd && (
        <FormSection title="Keputusan Akhir Tahun">
          <CustomDropdown
            aria-label="Keputusan Akhir Tahun"
            options={DECISIONS}
            value={form.keputusan_akhir}
            onChange={keputusan_akhir => onChange({ keputusan_akhir })}
          />
        </FormSection>
      )}
    </>
  );
}
