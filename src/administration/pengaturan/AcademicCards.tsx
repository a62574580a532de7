/*
 * Two settings cards, one for the pass marks (KKM) and one for the list of evaluations. Neither
 * keeps state: values come in as props, edits go out through callbacks, and the parent holds the
 * drafts and saves them. Both end in the same save button and pass its three props straight
 * through to it.
 */
import { Plus, Save, X } from 'lucide-react';
import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { NumberField } from '@/ui/NumberField';
import { TextField } from '@/ui/TextField';
import type { KkmDraft } from './schoolSettings';

interface SaveProps {
  /**
   * Changes the look of the button and no more: it can still be pressed with nothing changed, so
   * onSave must cope with that.
   */
  isChanged: boolean;
  isSaving: boolean;
  onSave: () => void;
}

const SaveButton = ({ label, isChanged, isSaving, onSave }: SaveProps & { label: string }) => (
  <Button
    variant={isChanged ? 'primary' : 'quiet'}
    icon={Save}
    busy={isSaving}
    onClick={onSave}
    className="mt-5 max-sm:w-full"
  >
    {isSaving ? 'Menyimpan...' : label}
  </Button>
);

interface KkmCardProps extends SaveProps {
  /**
   * The saved marks, with the school's general one under "default" and the others under their
   * level.
   */
  stored: KkmMap;
  levels: readonly string[];
  /** Only what was changed here. */
  draft: KkmDraft;
  /**
   * Receives the whole new draft, not just the changed mark.
   */
  onChange: (draft: KkmDraft) => void;
}

export function KkmCard({ stored, levels, draft, onChange, ...save }: KkmCardProps) {
  // Asks whether the draft has the key, not whether its value is truthy. A null or 0 in the draft
  // thus stays in the field, where a fallback would bring the saved mark back while somebody is
  // typing. A saved general mark of 0 does give way to DEFAULT_KKM.
  const usual = 'default' in draft ? draft.default! : stored.default || DEFAULT_KKM;
  // The key is both React's key and the name under which the edit goes into the draft. Copying the
  // draft keeps the edits made to other levels.
  const field = (key: string, label: string, value: number | null) => (
    <div key={key} className="flex items-center justify-between gap-4 py-1.5 text-sm">
      {label}
      <NumberField
        aria-label={label}
        min={0}
        max={100}
        value={value}
        onChange={next => onChange({ ...draft, [key]: next })}
        className="w-20 shrink-0 [&_input]:text-right [&_input]:tabular-nums"
      />
    </div>
  );
  // A level not edited here is worked out from the saved marks with the general mark on screen put
  // in as default, so levels without a mark of their own can follow it before it is saved. An
  // empty general mark is passed as 0.
  return (
    <Card title="Standar KKM">
      {field('default', 'KKM Global Sekolah (Default)', usual)}
      <p className="text-muted text-sm">
        Nilai ini digunakan jika kelas tertentu belum diatur KKM-nya secara spesifik.
      </p>
      {levels.length > 0 ? (
        <section className="mt-4 border-line border-t pt-3">
          <h3 className="mb-1 font-medium text-muted text-xs">KKM Spesifik Per Jenjang</h3>
          {levels.map(level =>
            field(
              level,
              `Jenjang ${level}`,
              level in draft ? draft[level]! : kkmForClass(level, { ...stored, default: usual ?? 0 }),
            ),
          )}
        </section>
      ) : (
        <p className="mt-4 text-muted text-sm">Belum ada data siswa/jenjang.</p>
      )}
      <SaveButton label="Simpan KKM" {...save} />
    </Card>
  );
}

interface EvaluationCardProps extends SaveProps {
  /**
   * Each name is its own React key and is what onRemove gets, so the list must hold no duplicates.
   */
  names: readonly string[];
  /**
   * The text in the field, not yet part of the names.
   */
  typed: string;
  onType: (name: string) => void;
  onAdd: () => void;
  onRemove: (name: string) => void;
}

/**
 * Enter and the plus button both call onAdd without looking at the text, so blank or repeated
 * names are for the parent to deal with. Adding and removing change the list the parent holds;
 * storing it takes the save button.
 */
export function EvaluationCard({ names, typed, onType, onAdd, onRemove, ...save }: EvaluationCardProps) {
  return (
    <Card title="Master Evaluasi" note="Tentukan kolom penilaian yang akan muncul di input nilai.">
      <div className="flex gap-2">
        <TextField
          aria-label="Nama evaluasi"
          placeholder="Misal: Tugas 1, PTS..."
          value={typed}
          onChange={onType}
          onKeyDown={event => event.key === 'Enter' && onAdd()}
          className="flex-1"
        />
        <IconButton icon={Plus} label="Tambah evaluasi" variant="quiet" onClick={onAdd} />
      </div>
      {names.length === 0 ? (
        <p className="mt-3 text-muted text-sm">Belum ada evaluasi.</p>
      ) : (
        <ul className="mt-3 flex flex-wrap gap-2">
          {names.map(name => (
            <li
              key={name}
              className="inline-flex max-w-full items-center rounded-full border border-edge/70 pl-3 font-medium text-sm"
            >
              <span className="truncate">{name}</span>
              <IconButton
                icon={X}
                size="sm"
                label={`Hapus ${name}`}
                onClick={() => onRemove(name)}
                className="rounded-full"
              />
            </li>
          ))}
        </ul>
      )}
      <SaveButton label="Simpan Evaluasi" {...save} />
    </Card>
  );
}
