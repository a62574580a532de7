import { useQuery } from '@tanstack/react-query';
import { X } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewEntry } from '@/core/backend/writes';
import { spokenDay } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { playSuccessChime } from '@/core/scanner/signals';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { IconButton } from '@/ui/IconButton';
import { NumberField } from '@/ui/NumberField';
import { Panel } from '@/ui/Panel';
import { SkeletonCard } from '@/ui/Skeleton';
import { StatusButtons } from '@/ui/StatusButtons';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { addRecentActivity } from './deviceLists';
import { HistoryButton } from './HistoryButton';
import {
  continued,
  EMPTY_FORM,
  formProblem,
  gradeTone,
  type MemorisationForm,
  memorisationRow,
} from './memorisation';
import { saveMemorisation } from './mutations';
import type { PrayerSession, WorshipStudent } from './prayers';
import { loadLastMemorisation } from './queries';
import { hasVerses, MEMORISATION_GRADES, MEMORISATION_KINDS, SURAH_NAMES } from './shared/words';

const GRADES = MEMORISATION_GRADES.map(grade => ({
  value: grade,
  label: grade.replace(' Lancar', ''),
  name: grade,
  tone: gradeTone(grade),
}));

interface FormState {
  form: MemorisationForm;
  onForm: (form: MemorisationForm) => void;
}

interface MemorisationSheetProps extends FormState {
  user: SessionUser;
  session: PrayerSession;
  student: WorshipStudent | null;
  onClose: () => void;
}

/** What a child recites, while the teacher's eyes are on the child: usually two taps. */
export function MemorisationSheet({ user, session, student, form, onForm, onClose }: MemorisationSheetProps) {
  const shown = useLast(student);
  const [isSaving, setSaving] = useState(false);
  const entryFor = useNewEntry();

  async function saveMemorisationEntry() {
    if (!student) return;
    const problem = formProblem(form);
    if (problem) {
      void dialogService.fire('Peringatan', problem, 'warning');
      return;
    }
    setSaving(true);
    try {
      const isWaiting = await saveMemorisation(memorisationRow(user, student, form, entryFor(student.nis)));
      const what = hasVerses(form.kind) ? 'Setor Hafalan' : "Setor Do'a";
      addRecentActivity(student, `${what} (${form.grade})`, session);
      if (isWaiting) {
        dialogService.toast('Tersimpan Offline', 'info', 'Data setoran menunggu sinkronisasi');
      } else {
        playSuccessChime();
        dialogService.toast('Alhamdulillah', 'success', 'Setoran berhasil disimpan');
      }
      onForm(EMPTY_FORM);
      onClose();
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      open={student !== null}
      onClose={onClose}
      dismissible={!isSaving}
      title={shown?.nama}
      note={shown && `${shown.kelas || '-'} • ${shown.nis}`}
      tools={shown && <HistoryButton idSekolah={user.id_sekolah} student={shown} startsWith="setoran" />}
      onSubmit={saveMemorisationEntry}
      footer={
        <Button type="submit" variant="primary" size="lg" wide busy={isSaving}>
          Simpan Setoran
        </Button>
      }
    >
      {student && <Recitation key={student.nis} user={user} student={student} form={form} onForm={onForm} />}
    </Panel>
  );
}

interface RecitationProps extends FormState {
  user: SessionUser;
  student: WorshipStudent;
}

function Recitation({ form, onForm, ...whose }: RecitationProps) {
  const [isTyped, setTyped] = useState(false);
  return (
    <div className="space-y-4">
      <Proposal {...whose} form={form} onForm={onForm} isTyped={isTyped} />
      <FormFields
        form={form}
        onForm={changed => {
          setTyped(true);
          onForm(changed);
        }}
      />
    </div>
  );
}

interface ProposalProps extends RecitationProps {
  /** What the teacher has entered for this student stays; the proposal is there to be taken. */
  isTyped: boolean;
}

/** Goes on where the student stopped. */
function Proposal({ user, student, form, onForm, isTyped }: ProposalProps) {
  const { data: last, isLoading } = useQuery(loadLastMemorisation(user.id_sekolah, student.nis));
  const [isTaken, setTaken] = useState(false);
  const [isDropped, setDropped] = useState(false);
  const goOn = (found: NonNullable<typeof last>) => {
    setTaken(true);
    onForm(continued(form, found));
  };
  const propose = useEffectEvent((found: NonNullable<typeof last>) => {
    if (!isTyped) goOn(found);
  });
  useEffect(() => {
    if (last) propose(last);
  }, [last]);

  if (isLoading) return <SkeletonCard className="h-22" />;
  if (!last || isDropped) return null;
  return (
    <div className="flex items-start gap-2 rounded-card bg-accent-soft py-3 pr-1.5 pl-4">
      <div className="min-w-0 flex-1">
        <p className="text-accent-strong text-sm">📖 Melanjutkan Hafalan</p>
        <p className="font-semibold text-base">
          {last.surah} — mulai dari Ayat {(last.ayat_akhir ?? 0) + 1}
        </p>
        <p className="text-muted text-sm">
          Terakhir setor: Ayat {last.ayat_mulai}–{last.ayat_akhir} · {spokenDay(last.tanggal)}{' '}
          <Badge tone={last.nilai === 'Lancar' ? 'good' : 'attention'}>{last.nilai}</Badge>
        </p>
      </div>
      {isTaken ? (
        <IconButton
          icon={X}
          label="Mulai dari awal"
          onClick={() => {
            setDropped(true);
            onForm(EMPTY_FORM);
          }}
        />
      ) : (
        <Button size="sm" className="mr-2" onClick={() => goOn(last)}>
          Lanjutkan
        </Button>
      )}
    </div>
  );
}

function FormFields({ form, onForm }: FormState) {
  const change = (part: Partial<MemorisationForm>) => onForm({ ...form, ...part });
  return (
    <>
      <div className="grid gap-4 sm:grid-cols-2">
        <CustomDropdown
          label="Jenis Setoran"
          placeholder="Pilih Jenis"
          options={MEMORISATION_KINDS}
          value={form.kind}
          onChange={kind => change({ kind })}
        />
        {hasVerses(form.kind) ? (
          <Combobox
            label="Surah / Materi"
            placeholder="Pilih Surah"
            options={SURAH_NAMES}
            value={form.surah}
            onChange={surah => surah && change({ surah })}
          />
        ) : (
          <TextField
            label="Surah / Materi"
            placeholder="Ketik nama do'a/materi..."
            maxLength={200}
            value={form.surah}
            onChange={surah => change({ surah })}
          />
        )}
      </div>
      {hasVerses(form.kind) && (
        <div className="grid grid-cols-2 gap-4">
          <NumberField
            label="Dari Ayat"
            min={1}
            value={form.fromVerse}
            onChange={fromVerse => change({ fromVerse })}
          />
          <NumberField
            label="Sampai Ayat"
            min={1}
            value={form.toVerse}
            onChange={toVerse => change({ toVerse })}
          />
        </div>
      )}
      <div>
        <p className="mb-1.5 font-medium text-sm">Kualitas Hafalan</p>
        <StatusButtons
          label="Kualitas Hafalan"
          options={GRADES}
          value={form.grade}
          onChange={grade => change({ grade })}
          className="[&_button]:min-h-14 [&_button]:text-sm"
        />
      </div>
      <TextArea
        label="Catatan Tambahan (Opsional)"
        placeholder="Contoh: Perhatikan hukum mad dan tajwid..."
        maxLength={1000}
        value={form.note}
        onChange={note => change({ note })}
      />
    </>
  );
}
