/*
 * Renders the form with which a user records one lateness or one conduct event for one student.
 * The entered values belong to the parent and travel through `record` and `onRecord`; only the
 * chosen kind and the saving flag are kept here. Saving checks the input, asks for confirmation
 * when the event is a conduct record, runs the matching save function and empties the form only
 * after success. The inputs that depend on the rule catalogue are drawn by a second component,
 * which sends its changes back as partial records.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewEntry } from '@/core/backend/writes';
import { shrinkPhoto } from '@/core/lib/photos';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ActionBar } from '@/ui/ActionBar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { FileField } from '@/ui/FileField';
import { isUnread } from '@/ui/isUnread';
import { Notice } from '@/ui/Notice';
import { RetryLine } from '@/ui/RetryLine';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { ConductKind } from '../../shared/points';
import { StudentField } from '../../shared/StudentField';
import { type Paradigm, WORDS } from '../paradigm';
import { type ConductRule, loadMasterTatib } from '../rules/queries';
import { confirmConduct } from './confirmConduct';
import {
  categoriesOf,
  EMPTY_RECORD,
  findRule,
  KINDS,
  LATE_WORDING,
  type OpenRecord,
  offeredKind,
  type RecordKind,
  rulesFor,
  wordingOf,
} from './recordForm';
import { recordId, saveConductRecord, saveLateRecord } from './saveTatibRecord';

const LARGEST_PHOTO = 5_000_000;
/**
 * Defined outside the components so that the file field gets the same function on each render.
 */
const resizeEvidencePhoto = (photo: File) => shrinkPhoto(photo, { width: 1200, height: 1200 });

interface RecordTabProps {
  user: SessionUser;
  paradigm: Paradigm;
  /**
   * Held by the parent, so this component never changes it in place.
   */
  record: OpenRecord;
  /**
   * Takes a whole replacement record, not a patch.
   */
  onRecord: (record: OpenRecord) => void;
  /** Opens the rule catalogue; only for those who may fill it. */
  onOpenRules?: () => void;
}

/** Records one event for one child, who stands beside the teacher. */
export function RecordTab({ user, paradigm, record, onRecord, onOpenRules }: RecordTabProps) {
  // The last pick of the user, which the current paradigm may not offer. Read `kind` below for
  // everything shown or saved.
  const [chosenKind, setKind] = useState<RecordKind>('telat');
  const [isSaving, setSaving] = useState(false);
  // Lateness and conduct each get their own entry source because their ids differ in prefix: TLT
  // here, PLG below.
  const lateEntry = useNewEntry(recordId('TLT'));
  const conductEntry = useNewEntry(recordId('PLG'));
  const catalogue = useQuery(loadMasterTatib(user.id_sekolah));

  const { student } = record;
  // With 'restitusi' chosen and the paradigm 'konvensional' this gives 'telat'. The pick itself
  // stays in state, so it applies again if the paradigm returns to 'sra'.
  const kind = offeredKind(chosenKind, paradigm);
  const wording = kind === 'telat' ? LATE_WORDING : wordingOf(kind, paradigm);
  // Looked up anew on each render instead of being stored. It is undefined for lateness, while the
  // catalogue has no data, and until category and form together match a rule of this kind.
  const rule =
    kind === 'telat'
      ? undefined
      : findRule(rulesFor(kind, catalogue.data ?? []), record.kategori, record.form);
  // Merges into the `record` of the current render. Fields that change together must go in one
  // call, since a second call from the same render would start from the old record and drop the
  // first change.
  const change = (changed: Partial<OpenRecord>) => onRecord({ ...record, ...changed });

  // Handles both kinds of event. Missing input and a refused confirmation return early with the
  // form untouched, and anything thrown while saving ends in the error dialog.
  async function saveTatibRecord() {
    // The button is disabled in this case too, but the check also narrows `student` to a present
    // value for the code below.
    if (!student)
      return dialogService.fire('Error', 'Silakan cari dan pilih siswa terlebih dahulu.', 'error');
    if (kind !== 'telat' && !rule)
      return dialogService.fire('Error', 'Lengkapi kategori dan bentuk catatan.', 'error');
    // Taken once, before the confirmation, so that the search for a colleague's record, the stored
    // row and the photo name all share one id and one time.
    const entry = (kind === 'telat' ? lateEntry : conductEntry)(student.nis);
    const recording = { user, student, entry };
    // Set before the dialog opens, so the button stays busy while the user is still deciding.
    setSaving(true);
    try {
      // False for lateness, which needs no rule and no confirmation. The assertion on `rule` holds
      // because the check above has already returned for a conduct kind without one. The spread of
      // `record` supplies the note and the photo.
      const conduct = kind !== 'telat' && { ...record, kind, paradigm, rule: rule! };
      // Leaving here still runs the `finally` block, so the button is released and the input stays
      // for another try.
      if (conduct && !(await confirmConduct(recording, conduct))) return;
      const isWaiting = conduct
        ? await saveConductRecord(recording, conduct)
        : await saveLateRecord(recording, record.reason);
      // Only used when the record waits on the device; a record that was sent shows the `saved`
      // text of its kind instead.
      const waits =
        kind === 'telat' ? 'Data keterlambatan menunggu sinkronisasi.' : 'Data berhasil disimpan offline.';
      if (isWaiting) dialogService.toast('Tersimpan Offline', 'info', waits);
      else dialogService.toast('Berhasil', 'success', wording.saved);
      // Clears the student as well, which disables the button until the next one is chosen. After
      // an error this line is not reached, so nothing has to be typed again.
      onRecord(EMPTY_RECORD);
    } catch (error) {
      console.error(error);
      // A lateness that was already recorded today also arrives here, as an error thrown by the
      // save function with a message meant for the user.
      void dialogService.fire('Gagal', messageOf(error) || 'Terjadi kesalahan sistem.', 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <div className="mx-auto max-w-140 space-y-4">
      <SegmentedControl
        wide
        label="Jenis catatan"
        options={KINDS[paradigm]}
        value={kind}
        onChange={next => {
          setKind(next);
          // Category and form name a rule of one kind only, so they must not survive a change of
          // kind. Student, reason, note and photo are kept.
          change({ kategori: null, form: null });
        }}
      />
      <Card title={wording.heading}>
        <div className="space-y-4">
          <StudentField
            idSekolah={user.id_sekolah}
            label={student ? 'Siswa Terpilih' : 'Cari Siswa'}
            student={student}
            onChoose={chosen => change({ student: chosen })}
          />
          {kind === 'telat' ? (
            <TextField
              label="Alasan Terlambat (Opsional)"
              placeholder="Contoh: Macet, ban bocor, kesiangan..."
              value={record.reason}
              onChange={reason => change({ reason })}
            />
          ) : (
            <ConductFields
              kind={kind}
              paradigm={paradigm}
              catalogue={catalogue}
              record={record}
              onChange={change}
              onOpenRules={onOpenRules}
            />
          )}
        </div>
      </Card>
      <ActionBar>
        <Button
          variant="primary"
          size="lg"
          wide
          busy={isSaving}
          disabled={!student || (kind !== 'telat' && !rule)}
          onClick={() => void saveTatibRecord()}
        >
          {isSaving ? 'Menyimpan Data...' : wording.save}
        </Button>
      </ActionBar>
    </div>
  );
}

interface ConductFieldsProps extends Pick<RecordTabProps, 'paradigm' | 'record' | 'onOpenRules'> {
  kind: ConductKind;
  /**
   * The whole query is handed over, not just its data, because the retry line needs `isFetching`
   * and `refetch`.
   */
  catalogue: UseQueryResult<ConductRule[]>;
  /**
   * Takes only the changed fields; the parent component merges them into the record.
   */
  onChange: (changed: Partial<OpenRecord>) => void;
}

/**
 * Draws the inputs for a conduct record, or a notice in their place when the catalogue has no
 * category for this kind. It keeps no state: the options, the points and the choice of view all
 * follow from the props.
 */
function ConductFields({ kind, paradigm, catalogue, record, onChange, onOpenRules }: ConductFieldsProps) {
  const wording = wordingOf(kind, paradigm);
  const rules = rulesFor(kind, catalogue.data ?? []);
  const categories = categoriesOf(rules);
  // Falls back to 0 until a rule is found, and the badge is shown only above 0. A rule worth 0
  // points therefore shows no badge either.
  const points = findRule(rules, record.kategori, record.form)?.poin ?? 0;
  const { short } = WORDS[paradigm];
  // Tests `data` first so that a catalogue still loading or failed is not reported as empty. Rules
  // of other kinds don't count: a catalogue with violations only still shows this notice for
  // 'restitusi'.
  if (catalogue.data && categories.length === 0)
    return (
      <Notice
        title={`Kategori ${wording.missing} Masih Kosong`}
        action={
          onOpenRules && (
            <Button size="sm" onClick={onOpenRules}>
              Buka Master {short} & Unduh Template
            </Button>
          )
        }
      >
        Data kategori dan butir {paradigm === 'sra' ? 'Dispo' : 'Tata Tertib'} belum diatur di database
        sekolah.{' '}
        {onOpenRules
          ? 'Sebagai Admin, Anda dapat mengunduh template Excel multi-sheet dan mengunggahnya melalui menu Master.'
          : 'Silakan hubungi Admin Sekolah untuk melengkapi data master melalui template Excel.'}
      </Notice>
    );
  // Without catalogue data the inputs are still drawn, with empty option lists. Choosing a
  // category clears the form, because a form is only valid within its category, and the form list
  // stays disabled until a category is set.
  return (
    <>
      {isUnread(catalogue) && (
        <RetryLine
          text="Daftar aturan belum bisa dimuat."
          busy={catalogue.isFetching}
          onRetry={() => void catalogue.refetch()}
        />
      )}
      <Combobox
        label={wording.category}
        placeholder="-- Pilih Kategori --"
        options={categories}
        value={record.kategori}
        onChange={kategori => onChange({ kategori, form: null })}
      />
      <Combobox
        label={wording.form}
        placeholder="-- Pilih Bentuk --"
        disabled={!record.kategori}
        options={rules
          .filter(({ kategori }) => kategori === record.kategori)
          .map(({ jenis_pelanggaran }) => jenis_pelanggaran)}
        value={record.form}
        onChange={form => onChange({ form })}
      />
      <p className="flex min-h-6 items-center gap-2 text-muted text-sm">
        {points > 0 && (
          <>
            Bobot Nilai: <Badge tone="accent">{wording.points(points)}</Badge>
          </>
        )}
      </p>
      <TextArea
        label={wording.note}
        placeholder={wording.placeholder}
        rows={2}
        value={record.note}
        onChange={note => onChange({ note })}
      />
      <FileField
        label="Bukti Foto (Opsional)"
        accept="image/*"
        shrink={resizeEvidencePhoto}
        largest={LARGEST_PHOTO}
        value={record.photo}
        onChange={photo => onChange({ photo })}
      />
    </>
  );
}
