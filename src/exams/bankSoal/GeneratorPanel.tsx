/*
 * Collects the settings for generating questions and starts the run. It holds no state: the parent
 * owns the settings, the open flag and the busy flag, and each field sends back a complete
 * settings object.
 */
import { Sparkles } from 'lucide-react';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Disclosure } from '@/ui/Disclosure';
import { NumberField } from '@/ui/NumberField';
import { TextField } from '@/ui/TextField';
import { BLOOM_LEVELS, type GeneratorSettings, LEVELS } from './prompts';

interface GeneratorPanelProps {
  value: GeneratorSettings;
  onChange: (settings: GeneratorSettings) => void;
  isGenerating: boolean;
  /**
   * Takes no settings; the parent uses those it already received through onChange.
   */
  onGenerate: () => void;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
}

/** Lets the assistant write the questions. */
export function GeneratorPanel({
  value,
  onChange,
  isGenerating,
  onGenerate,
  isOpen,
  onToggle,
}: GeneratorPanelProps) {
  // Merges one change into the settings of this render. Values that depend on each other must go
  // into one call, as a second call in the same event would start from the old settings and undo
  // the first.
  const set = (part: Partial<GeneratorSettings>) => onChange({ ...value, ...part });
  // Only these two games show the number field. For others the count stays in the settings as it
  // was.
  const isCounted = ['MULTIPLE_CHOICE', 'TRUE_FALSE'].includes(value.gameType);
  // Choosing a level also sets the class to that level's first, so the class is never left over
  // from another level's list. An emptied number field is stored as 0, and 0 is shown as empty
  // again.
  return (
    <Disclosure title="AI Generator ✨" open={isOpen} onToggle={onToggle}>
      <div className="grid gap-3">
        <TextField
          label="MATA PELAJARAN"
          placeholder="Misal: Biologi"
          value={value.mapel}
          onChange={mapel => set({ mapel })}
        />
        <TextField
          label="BAB / TOPIK"
          placeholder="Misal: Sistem Pencernaan"
          value={value.babTopik}
          onChange={babTopik => set({ babTopik })}
        />
        <div className="grid grid-cols-2 gap-3">
          <CustomDropdown
            label="TINGKAT"
            options={Object.keys(LEVELS)}
            value={value.tingkat}
            onChange={tingkat => set({ tingkat, kelas: LEVELS[tingkat]![0]! })}
          />
          <CustomDropdown
            label="KELAS"
            options={LEVELS[value.tingkat]!}
            value={value.kelas}
            onChange={kelas => set({ kelas })}
          />
        </div>
        <CustomDropdown
          label="TAKSONOMI BLOOM"
          options={BLOOM_LEVELS}
          value={value.taksonomiBloom}
          onChange={taksonomiBloom => set({ taksonomiBloom })}
        />
        {isCounted && (
          <NumberField
            label="JUMLAH SOAL"
            placeholder="Misal: 10"
            min={1}
            max={50}
            value={value.jumlahSoal || null}
            onChange={jumlahSoal => set({ jumlahSoal: jumlahSoal ?? 0 })}
          />
        )}
        <Button
          icon={Sparkles}
          busy={isGenerating}
          onClick={onGenerate}
          className="border-accent text-accent-strong"
        >
          {isGenerating ? 'MENGANALISIS...' : 'GENERATE SOAL'}
        </Button>
      </div>
    </Disclosure>
  );
}
