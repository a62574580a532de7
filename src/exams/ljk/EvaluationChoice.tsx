import { dialogService } from '@/core/app/dialogService';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Field } from '@/ui/Field';
import { TextField } from '@/ui/TextField';
import { evaluationList } from './evaluations';

interface EvaluationChoiceProps {
  names: readonly string[];
  value: string;
  onChange: (name: string) => void;
  /** The name of a new one, as far as it is typed; null while none is asked for. */
  typed: string | null;
  onType: (name: string | null) => void;
  onAdd: (name: string) => void;
}

/** Under which name the scores stand in the book of grades: one of the known names or a new one. */
export function EvaluationChoice({ names, value, onChange, typed, onType, onAdd }: EvaluationChoiceProps) {
  const isAdding = typed !== null;

  function add() {
    if (!typed?.trim()) {
      void dialogService.fire(
        'Nama Evaluasi Kosong',
        'Ketik nama jenis evaluasi terlebih dahulu (misal: Sumatif BAB 1).',
        'info',
      );
      return;
    }
    onAdd(typed);
  }

  return (
    <Field label="Jenis Evaluasi (Buku Nilai)">
      <div className="flex gap-2">
        <CustomDropdown
          aria-label="Jenis Evaluasi"
          className="flex-1"
          options={evaluationList(names, [value])}
          value={value}
          onChange={onChange}
        />
        <Button aria-expanded={isAdding} onClick={() => onType(isAdding ? null : '')}>
          {isAdding ? 'Tutup' : 'Tambah'}
        </Button>
      </div>
      {isAdding && (
        <div className="mt-2 flex gap-2">
          <TextField
            aria-label="Nama evaluasi baru"
            placeholder="Contoh: Sumatif BAB 1, Remedial..."
            autoFocus
            className="flex-1"
            value={typed}
            onChange={onType}
            onKeyDown={event => {
              if (event.key !== 'Enter') return;
              event.preventDefault();
              add();
            }}
          />
          <Button onClick={add}>Simpan</Button>
        </div>
      )}
    </Field>
  );
}
