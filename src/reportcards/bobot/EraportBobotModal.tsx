/*
 * Edits the percentage weights behind report grades, one curriculum and report kind at a time. A
 * single config in state holds the weights of all groups, while the chosen curriculum and scope
 * decide whose fields, presets and total are on screen, so switching between them keeps what was
 * typed elsewhere. Saving first makes sure that no group misses 100, then hands the weights to
 * storeChanges, writes the device's copy and reports to the parent, also when the school didn't
 * get them.
 */
import { Save } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import {
  type BobotConfig,
  describeBobot,
  ERAPORT_BOBOT_STORAGE_KEY,
  normalizeBobotConfig,
  toStoredBobotConfig,
} from '@/grades/shared/bobotUtils';
import { Button } from '@/ui/Button';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { CountField } from '@/ui/CountField';
import { cx } from '@/ui/cx';
import { FormSection } from '@/ui/FormSection';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { writeDeviceCopy } from '../deviceCopies';
import type { Kurikulum } from '../reportSettings';
import type { Scope } from '../rules/readiness';
import { storeChanges } from '../settingWrites';
import { firstWrongGroup, groupOf, totalOf, weightsOf, withWeights } from './weights';

/**
 * `as const` keeps the values as literals, so that what the control hands to setKurikulum fits its
 * type.
 */
const CURRICULA = [
  { value: 'MERDEKA', label: 'Kurikulum Merdeka' },
  { value: 'K13', label: 'Kurikulum 2013 (K13)' },
] as const;

interface EraportBobotModalProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  activeKurikulum?: Kurikulum;
  /**
   * Read at mount only, as is initialScope: a new value passed to an open form changes nothing in
   * it.
   */
  initialConfig: BobotConfig | null;
  initialScope?: Scope;
  /** What the school was seen to have. */
  stored: BobotConfig | undefined;
  /** After every attempt to save: also what only this device has holds here. */
  onSave: (config: BobotConfig, isStored: boolean) => void;
}

/** What each kind of evaluation counts for in a grade. */
export function EraportBobotModal({
  isOpen,
  onClose,
  idSekolah,
  activeKurikulum = 'MERDEKA',
  initialConfig,
  initialScope = 'PTS',
  stored: inSchool,
  onSave,
}: EraportBobotModalProps) {
  // Normalized once, in the initializer, so a parent that renders again can't overwrite weights
  // that are still being edited.
  const [config, setConfig] = useState(() => normalizeBobotConfig(initialConfig));
  const [kurikulum, setKurikulum] = useState<Kurikulum>(activeKurikulum);
  const [scope, setScope] = useState(initialScope);
  // Has no setter on purpose of the save: storeChanges gets what the school had when the form was
  // mounted, next to the edited weights, even if the `stored` prop has moved on since.
  const [seen] = useState(inSchool);
  const group = groupOf(kurikulum, scope);
  const weights = weightsOf(config, group);
  const total = totalOf(config, group);
  // Covers the group in sight only and drives the button and the status line: 60 and 30 make 90,
  // which disables saving until another 10 is given out.
  const isRight = total === 100;

  // Gives FormPanel a message only when the school has the weights; after a wrong total or a save
  // that stayed on the device it gives undefined.
  async function saveBobotConfig() {
    // The button can't see hidden groups. With PTS in sight at 60 + 40 it is enabled, yet a
    // semester group left at 60 + 30 stops the save here and is told as 90%.
    const wrong = firstWrongGroup(config, group);
    if (wrong) {
      // Brings the wrong group's fields on screen along with the message. The config isn't
      // touched, so nothing typed is lost.
      setKurikulum(wrong.kurikulum);
      setScope(wrong.scope);
      void dialogService.fire({
        icon: 'error',
        title: 'Total Belum 100%',
        text: `Total persentase bobot untuk ${wrong.label} saat ini adalah ${totalOf(config, wrong)}%. Total harus tepat 100%.`,
      });
      return;
    }
    const stored = toStoredBobotConfig(config);
    const saved = await storeChanges(idSekolah, 'bobot_nilai', seen, stored);
    // What storeChanges answers goes before what was sent; after null the form's own weights stand
    // in.
    const next = normalizeBobotConfig(saved ?? stored);
    // Runs after null too. A full device store doesn't stop the save here, since writeDeviceCopy
    // catches its own errors and onSave still follows.
    writeDeviceCopy(ERAPORT_BOBOT_STORAGE_KEY, idSekolah, next);
    onSave(next, saved !== null);
    // Where only this device has it, that was told already.
    if (!saved) return void onClose();
    return {
      title: 'Bobot Berhasil Disimpan',
      text: 'Bobot khusus Rapor PTS dan Ujian Semester telah tersimpan dan siap digunakan untuk pencetakan rapor.',
      timer: 2000,
    };
  }

  // Each tile is totalled for its own scope under the chosen curriculum, so the tile that isn't
  // selected also shows when it falls short of 100.
  const report = (value: Scope, label: string) => {
    const isWhole = totalOf(config, groupOf(kurikulum, value)) === 100;
    return {
      value,
      label,
      text: `${describeBobot(config, kurikulum, value)}${isWhole ? '' : ' — belum 100%'}`,
    };
  };

  return (
    <FormPanel
      open={isOpen}
      onClose={onClose}
      title="Pengaturan Bobot Nilai"
      note="Atur terpisah untuk Rapor PTS & Ujian Semester"
      onSave={saveBobotConfig}
      action="Simpan & Terapkan Bobot"
      icon={Save}
      disabled={!isRight}
    >
      <FormSection title="1. Pilih Kurikulum" columns={1}>
        <SegmentedControl
          wide
          label="Kurikulum"
          options={CURRICULA}
          value={kurikulum}
          onChange={setKurikulum}
        />
      </FormSection>
      <FormSection title="2. Pilih Jenis Ujian / Rapor" columns={1}>
        <ChoiceTiles
          label="Jenis ujian atau rapor"
          options={[report('PTS', 'Rapor PTS / STS'), report('SEMESTER', 'Ujian Semester')]}
          value={scope}
          onChange={setScope}
          className="grid-cols-2"
        />
      </FormSection>
      <FormSection
        columns={1}
        title={`3. Persentase Bobot — ${scope === 'PTS' ? 'PTS / STS' : 'Ujian Semester'} (${kurikulum === 'K13' ? 'K13' : 'Merdeka'})`}
        actions={
          <span className="flex shrink-0 flex-wrap justify-end gap-1">
            {group.presets.map(({ label, values }) => (
              <Button
                key={label}
                size="sm"
                variant="ghost"
                onClick={() =>
                  setConfig(
                    withWeights(
                      config,
                      group,
                      Object.fromEntries(group.fields.map(({ key }, at) => [key, values[at]!])),
                    ),
                  )
                }
              >
                {label}
              </Button>
            ))}
          </span>
        }
      >
        <div
          className={cx('grid items-start gap-3', group.fields.length === 3 ? 'grid-cols-3' : 'grid-cols-2')}
        >
          {group.fields.map(({ key, label, hint }) => (
            <CountField
              key={`${group.label} ${key}`}
              label={label}
              hint={hint}
              min={0}
              max={100}
              value={weights[key] ?? 0}
              end={<span className="pr-3 text-muted text-sm">%</span>}
              onChange={weight => setConfig(withWeights(config, group, { [key]: weight }))}
            />
          ))}
        </div>
        <p
          role="status"
          className={cx(
            'flex justify-between gap-3 rounded-control px-3.5 py-2.5 font-medium text-sm tabular-nums',
            isRight ? 'bg-good-soft text-good' : 'bg-trouble-soft text-trouble',
          )}
        >
          <span>
            {isRight
              ? 'Total Bobot: 100% (Sesuai Standar)'
              : `Total Bobot Saat Ini: ${total}% (Harus Tepat 100%)`}
          </span>
          <b>{total}%</b>
        </p>
        <p className="text-muted text-sm">
          Bobot PTS otomatis dipakai saat mencetak Rapor PTS / STS (tidak dipengaruhi nilai PAS/SAS). Bobot
          Ujian Semester dipakai untuk Rapor Akhir Semester & Leger Semester.
        </p>
      </FormSection>
    </FormPanel>
  );
}
