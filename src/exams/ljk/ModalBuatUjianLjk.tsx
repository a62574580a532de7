/*
 * Runs the dialog in which an answer-sheet exam is made or edited, from defaults or stored values
 * to one draft handed to `onSave`. The outer component counts openings and uses that count as a
 * React key, so the form and its state are built anew on each opening. Inside the form, choices
 * are kept apart from defaults, because classes and subjects may arrive after the first render.
 * Saving checks title, classes and key in that order, takes in text that was typed but not added,
 * and only then remembers the paper type and builds the draft.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import type { AcademicPeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { CountField } from '@/ui/CountField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Field } from '@/ui/Field';
import { FormSection } from '@/ui/FormSection';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { TextField } from '@/ui/TextField';
import { defaultColumnsFor } from '../engine/layout';
import type { TemplateMode } from '../engine/types';
import { type AnswerKey, usableKey } from './answerKey';
import { ClassPicker } from './ClassPicker';
import { getLastTemplateMode, setLastTemplateMode } from './deviceCopies';
import { EvaluationChoice } from './EvaluationChoice';
import { findName } from './evaluations';
import {
  type AnswerSheetExam,
  computeGridSize,
  formatKelasLabel,
  getUjianTargetClasses,
  gridOf,
  templateModeOf,
  uniqueNames,
} from './exam';
import { type KeyEntry, KeySection, pastedKey } from './KeySection';
import type { ExamDraft } from './mutations';

interface ModalBuatUjianLjkProps {
  isOpen: boolean;
  onClose: () => void;
  /** Resolves to whether the exam is safe; if not, the dialog stays as it is. */
  onSave: (exam: ExamDraft) => Promise<boolean>;
  teacher: SessionUser;
  period: AcademicPeriod;
  classes: readonly string[];
  /**
   * Blocks saving only while `classes` is still empty; a reload with classes at hand leaves the
   * button usable.
   */
  isLoadingClasses: boolean;
  mapelList: readonly string[];
  evaluasiList: readonly string[];
  /**
   * Returns the name to go on with; the form selects and saves that one, not the text that was
   * typed.
   */
  onAddEvaluasi: (name: string) => string;
  /**
   * Counts only if it is among `classes`; otherwise the first class stands in. `defaultMapel` is
   * held against `mapelList` in the same way.
   */
  defaultKelas?: string;
  defaultMapel?: string;
  /** The exam to edit; null makes a new one. */
  initialData: AnswerSheetExam | null;
}

/** Makes or edits an exam. */
export function ModalBuatUjianLjk(props: ModalBuatUjianLjkProps) {
  const { isOpen } = props;
  // The number becomes the form's key. Opening adds 1, say from 0 to 1, and React mounts a new
  // form; closing adds 0, so key and typed values survive. Setting state while rendering ends
  // after one repeat, since by then both `isOpen` values agree.
  const [opening, setOpening] = useState({ isOpen, number: 0 });
  // Every opening begins afresh, and the form stays as it is while the panel leaves the screen.
  if (opening.isOpen !== isOpen) setOpening({ isOpen, number: opening.number + Number(isOpen) });
  return <ExamForm key={opening.number} {...props} />;
}

/**
 * Quick choices only: the number field beside the dropdown takes other counts from 5 to 100.
 */
const COUNTS = [10, 15, 20, 25, 30, 40, 45, 50, 60];
/**
 * Preselected for a new exam if the list has it or the list is empty, and saved if the chosen name
 * turns out blank.
 */
const DEFAULT_EVALUATION = 'Ulangan Harian (UH)';

/**
 * The printed grid, which may have more places than there are questions: 4 columns of 13 rows hold
 * 52, yet serve an exam of 40.
 */
interface Shape {
  columns: number;
  rowsPerCol: number;
}

/**
 * Rounds up so that the last question still finds a place: 45 questions in 4 columns give 11.25,
 * hence 12 rows, with the last column partly empty.
 */
const shapeFor = (count: number, columns = defaultColumnsFor(count)): Shape => ({
  columns,
  rowsPerCol: Math.ceil(count / columns),
});

/** The arrangements to choose from; for forty questions those that are printed in shops. */
function arrangements(count: number): (Shape & { label: string })[] {
  // Listed by hand because 4×13 cannot come from the division below, which gives 10 rows for 40
  // questions in 4 columns.
  if (count === 40)
    return [
      { columns: 4, rowsPerCol: 10, label: '4×10 (40 No.)' },
      { columns: 4, rowsPerCol: 13, label: '4×13 (Kertas 50 No.)' },
      { columns: 2, rowsPerCol: 20, label: '2×20 (2 Kolom)' },
    ];
  // For 25 questions this yields 1×25, 2×13, 3×9 and 4×7. The filter matters only below four
  // questions, where a column would have nothing in it.
  return [1, 2, 3, 4]
    .filter(columns => columns <= count)
    .map(columns => {
      const shape = shapeFor(count, columns);
      return { ...shape, label: `${columns}×${shape.rowsPerCol}` };
    });
}

/** Takes the user to what a message was about. */
const goTo = (id: string) =>
  document.getElementById(id)?.scrollIntoView({ block: 'center', behavior: 'smooth' });

/**
 * Holds the whole draft in local state. Props seed that state once per mount, so a changed
 * `initialData` shows up only at the next opening.
 */
function ExamForm({
  isOpen,
  onClose,
  onSave,
  teacher,
  period,
  classes,
  isLoadingClasses,
  mapelList,
  evaluasiList,
  onAddEvaluasi,
  defaultKelas = '',
  defaultMapel = '',
  initialData,
}: ModalBuatUjianLjkProps) {
  const { id_sekolah, username } = teacher;
  // Classes and subjects may still be on their way: until something is chosen, the first ones to arrive stand.
  const firstKelas = classes.includes(defaultKelas) ? defaultKelas : (classes[0] ?? '');
  const firstMapel = mapelList.includes(defaultMapel) ? defaultMapel : (mapelList[0] ?? 'Umum');
  // An exam being edited keeps its own paper type; a new one starts with the type this user saved
  // last. The initialiser is a function so that the lookup runs once and not on each render.
  const [mode, setMode] = useState<TemplateMode>(() =>
    initialData ? templateModeOf(initialData) : (getLastTemplateMode(username) ?? 'tavinelo_qr'),
  );
  // Undefined means that nobody has typed a title yet, which lets the suggestion below follow late
  // lists. An emptied field is '' and stays empty.
  const [typedTitle, setTitle] = useState(initialData?.judul);
  const [chosenClasses, setClasses] = useState(() => getUjianTargetClasses(initialData));
  const [chosenMapel, setMapel] = useState(initialData?.mapel);
  // Unlike class and subject this is settled at mount, so names that arrive later do not change
  // the selection. A stored blank counts as missing, hence `||`.
  const [jenis, setJenis] = useState(
    initialData?.jenis_evaluasi ||
      (evaluasiList.includes(DEFAULT_EVALUATION)
        ? DEFAULT_EVALUATION
        : (evaluasiList[0] ?? DEFAULT_EVALUATION)),
  );
  // Text of a new evaluation name being typed; null while none is being entered.
  const [newJenis, setNewJenis] = useState<string | null>(null);
  const [count, setCount] = useState(initialData?.jumlah_soal ?? 20);
  const [optionCount, setOptionCount] = useState(initialData?.opsi_jawaban ?? 4);
  // A stored exam keeps its own grid instead of the default for its count. The control for it
  // appears only for outside paper or from 30 questions on; elsewhere the shape set here or by
  // `changeCount` is saved unseen.
  const [shape, setShape] = useState<Shape>(() => {
    if (!initialData) return shapeFor(20);
    const { cols, rows } = computeGridSize(initialData);
    return { columns: cols, rowsPerCol: rows };
  });
  const [key, setKey] = useState<AnswerKey>(() => (initialData?.kunci_jawaban ?? {}) as AnswerKey);
  // Kept here and not in the key section, because `submit` must reach pasted text that has not
  // been taken over yet.
  const [keyEntry, setKeyEntry] = useState<KeyEntry>({ open: null, text: '' });

  // With subject Matematika and class 7A the suggestion reads "UH Matematika - 7A"; without a
  // class the dash goes too.
  const title = typedTitle ?? `UH ${firstMapel}${firstKelas && ` - ${firstKelas}`}`;
  // Clearing every class brings the first one back, since an empty choice is treated as no choice.
  const targets = chosenClasses.length > 0 ? chosenClasses : uniqueNames([firstKelas]);
  const mapel = chosenMapel?.trim() || firstMapel;

  // A new count makes the old rows wrong, so the shape goes back to the default and a chosen
  // arrangement is lost. The key stays untouched here; `submit` matches it to the count.
  function changeCount(next: number) {
    setCount(next);
    setShape(shapeFor(next));
  }

  // Returns the name because `setJenis` takes effect only with the next render, while `submit`
  // needs the value at once.
  function chooseEvaluation(name: string): string {
    setJenis(name);
    setNewJenis(null);
    return name;
  }
  // A name that `findName` already finds in the list is selected as listed; only an unknown one
  // goes to `onAddEvaluasi`.
  const addEvaluation = (name: string) =>
    chooseEvaluation(findName(evaluasiList, name) ?? onAddEvaluasi(name));

  // Waits for the dialog before scrolling, so that the two do not compete for the screen.
  async function refuse(heading: string, text: string, id: string) {
    await dialogService.fire(heading, text, 'warning');
    goTo(id);
  }

  // Checks come first and lasting effects after them: a refused form adds no evaluation name and
  // leaves the remembered paper type alone.
  async function submit() {
    const judul = title.trim();
    if (!judul || targets.length === 0)
      return void refuse(
        'Data Belum Lengkap',
        'Judul ujian, minimal 1 kelas target, mata pelajaran, dan jenis evaluasi wajib diisi.',
        judul ? 'ljk-kelas' : 'ljk-judul',
      );
    // What was typed and not added yet is meant all the same.
    const isPasted = keyEntry.open === 'paste' && keyEntry.text.trim() !== '';
    // An empty object stands for nothing pasted and passes the next check; a missing result means
    // the text could not be used and stops the save.
    const pasted = isPasted ? pastedKey(keyEntry.text, count, optionCount) : {};
    if (!pasted) return goTo('ljk-kunci');
    // Pasted answers are spread last and so win over earlier ones for the same question. Count and
    // options are applied only now, after the user has finished changing them.
    const kunci_jawaban = usableKey({ ...key, ...pasted }, count, optionCount);
    if (Object.keys(kunci_jawaban).length === 0)
      return void refuse(
        'Kunci Jawaban Kosong',
        'Isi minimal beberapa kunci jawaban terlebih dahulu sebelum menyimpan.',
        'ljk-kunci',
      );
    // Uses the returned name, as `jenis` still holds the old selection during this call.
    const jenis_evaluasi = newJenis?.trim() ? addEvaluation(newJenis) : jenis.trim();
    setLastTemplateMode(mode, username);
    // The chosen shape overrides the stored columns and rows, while other stored grid settings are
    // passed on to `gridOf`. Spreading null adds nothing, so a new exam needs no special case.
    const grid = gridOf({
      jumlah_soal: count,
      opsi_jawaban: optionCount,
      grid_config: { ...(initialData?.grid_config as object | null), ...shape },
    });
    // Weights and scale have no fields in this form: an edit carries the stored ones over, even a
    // stored 0, and a new exam gets 1, 0, 0 and 100.
    const isSafe = await onSave({
      id_sekolah,
      judul,
      kelas: formatKelasLabel(targets),
      mapel,
      jenis_evaluasi: jenis_evaluasi || DEFAULT_EVALUATION,
      ...period,
      jumlah_soal: count,
      opsi_jawaban: optionCount,
      kunci_jawaban,
      bobot_benar: initialData?.bobot_benar ?? 1,
      bobot_salah: initialData?.bobot_salah ?? 0,
      bobot_kosong: initialData?.bobot_kosong ?? 0,
      skala_maksimal: initialData?.skala_maksimal ?? 100,
      template_mode: mode,
      grid_config: { ...grid, targetClasses: targets },
      pembuat_username: username,
      nama_guru: teacher.nama || 'Guru Mapel',
    });
    if (isSafe) onClose();
  }

  // A count such as 35 is added at the end, marked as custom, so that the dropdown has an entry
  // for its current value.
  const counts = COUNTS.includes(count) ? COUNTS : [...COUNTS, count];
  return (
    <FormPanel
      open={isOpen}
      onClose={onClose}
      size="lg"
      title={initialData ? 'Edit Paket LJK & Kunci' : 'Buat Paket Ujian LJK'}
      note="Info ujian, format kertas & kunci"
      onSave={submit}
      action={initialData ? 'Simpan Perubahan' : 'Buat Paket LJK'}
      disabled={isLoadingClasses && classes.length === 0}
    >
      <FormSection title="Jenis Kertas LJK" note="(bisa diganti saat scan)" columns={1}>
        <ChoiceTiles<TemplateMode>
          label="Jenis Kertas LJK"
          options={[
            {
              value: 'tavinelo_qr',
              label: 'LJK Cetak TaviNelo',
              text: 'Cetak dari aplikasi, QR kenali siswa otomatis.',
            },
            {
              value: 'external_grid',
              label: 'LJK Luar Aplikasi',
              text: 'Kertas percetakan / Word / Canva.',
            },
          ]}
          value={mode}
          onChange={setMode}
        />
      </FormSection>
      <FormSection title="Identitas & Format Soal">
        <div id="ljk-judul" className="sm:col-span-2">
          <TextField
            label="Judul Paket Ujian"
            placeholder="Contoh: UH 1 Matematika - Bilangan Bulat"
            preset={typedTitle === undefined}
            value={title}
            onChange={setTitle}
          />
        </div>
        <ClassPicker classes={classes} isLoading={isLoadingClasses} value={targets} onChange={setClasses} />
        <CustomDropdown
          label="Mata Pelajaran"
          options={uniqueNames([...mapelList, mapel])}
          value={mapel}
          onChange={setMapel}
        />
        <EvaluationChoice
          names={evaluasiList}
          value={jenis}
          onChange={chooseEvaluation}
          typed={newJenis}
          onType={setNewJenis}
          onAdd={addEvaluation}
        />
        <Field label="Jumlah Soal (5–100)">
          <div className="grid grid-cols-[1fr_5.5rem] gap-2">
            <CustomDropdown
              aria-label="Pilihan jumlah soal"
              options={counts.map(number => ({
                value: String(number),
                label: `${number} Soal${COUNTS.includes(number) ? '' : ' (Kustom)'}`,
              }))}
              value={String(count)}
              onChange={number => changeCount(Number(number))}
            />
            <CountField aria-label="Jumlah soal" value={count} onChange={changeCount} min={5} max={100} />
          </div>
        </Field>
        <Field label="Opsi Jawaban">
          <SegmentedControl
            label="Opsi Jawaban"
            wide
            options={[
              { value: '4', label: 'A - D (4 Opsi)' },
              { value: '5', label: 'A - E (5 Opsi)' },
            ]}
            value={String(optionCount)}
            onChange={number => setOptionCount(Number(number))}
          />
        </Field>
        {(mode === 'external_grid' || count >= 30) && (
          <Field
            label="Susunan Kolom Kertas LJK"
            hint={`Target Kunci: ${shape.columns} Kolom × ${shape.rowsPerCol} Baris`}
            className="sm:col-span-2"
          >
            <SegmentedControl
              label="Susunan Kolom Kertas LJK"
              options={arrangements(count).map(({ columns, rowsPerCol, label }) => ({
                value: `${columns}×${rowsPerCol}`,
                label,
              }))}
              value={`${shape.columns}×${shape.rowsPerCol}`}
              onChange={name => {
                // Undoes the value built for each option: "4×13" becomes 4 and 13. Both places
                // must use the same × sign, and each value holds two numbers, which is why the
                // assertions hold.
                const [columns, rowsPerCol] = name.split('×').map(Number);
                setShape({ columns: columns!, rowsPerCol: rowsPerCol! });
              }}
            />
          </Field>
        )}
      </FormSection>
      <KeySection
        idSekolah={id_sekolah}
        username={username}
        count={count}
        optionCount={optionCount}
        value={key}
        onChange={setKey}
        entry={keyEntry}
        onEntry={setKeyEntry}
      />
    </FormPanel>
  );
}
