/*
 * Describes the four sets of weights that can be edited and reads, totals and changes them inside
 * a config. A group carries its labels, fields and presets but no current weights: its curriculum
 * and scope are translated into a place in the config, and both reading and writing go through
 * that translation. Changes give a new config, so callers can keep the old one in state. Groups
 * are compared by identity, so they should be taken from the list or from groupOf, not copied.
 */
import { type BobotConfig, toStoredBobotConfig } from '@/grades/shared/bobotUtils';
import type { Kurikulum } from '../reportSettings';
import type { Scope } from '../rules/readiness';

/** Shares that make up one grade: together they must come to 100. */
export interface WeightGroup {
  kurikulum: Kurikulum;
  scope: Scope;
  label: string;
  /**
   * `key` is the property name in the config's weights, so renaming one here would detach the
   * field from the stored number.
   */
  fields: readonly { key: string; label: string; hint?: string }[];
  /** In the order of the fields. */
  presets: readonly { label: string; values: readonly number[] }[];
}

/**
 * The label is made from the numbers: preset(40, 60) reads "40:60".
 */
const preset = (...values: number[]) => ({ label: values.join(':'), values });

/**
 * The order counts: firstWrongGroup falls back to the earliest wrong entry. Presets are matched to
 * fields by position, and each adds up to 100.
 */
export const WEIGHT_GROUPS: readonly WeightGroup[] = [
  {
    kurikulum: 'MERDEKA',
    scope: 'PTS',
    label: 'Kurikulum Merdeka — Rapor PTS',
    fields: [
      { key: 'formatif', label: 'Formatif (TP)', hint: 'Nilai harian, tugas, hafalan' },
      { key: 'sumatif', label: 'Sumatif (LM / STS)', hint: 'Ujian materi & PTS/STS (tanpa PAS/SAS)' },
    ],
    presets: [preset(40, 60), preset(50, 50)],
  },
  {
    kurikulum: 'MERDEKA',
    scope: 'SEMESTER',
    label: 'Kurikulum Merdeka — Ujian Semester',
    fields: [
      {
        key: 'sumatif',
        label: 'Sumatif (1 Semester + PTS)',
        hint: 'Semua nilai dalam 1 semester (harian, UH, LM) sekaligus nilai PTS',
      },
      {
        key: 'sas',
        label: 'SAS / PAS (Akhir Semester)',
        hint: 'Nilai Sumatif Akhir Semester (SAS / PAS / PAT)',
      },
    ],
    presets: [preset(60, 40), preset(70, 30), preset(50, 50)],
  },
  {
    kurikulum: 'K13',
    scope: 'PTS',
    label: 'Kurikulum 2013 — Rapor PTS',
    fields: [
      { key: 'uh', label: 'Harian (UH)', hint: 'Rata-rata ulangan harian & tugas' },
      { key: 'pts', label: 'Nilai PTS', hint: 'Ujian Tengah Semester (tanpa PAS/PAT)' },
    ],
    presets: [preset(60, 40), preset(50, 50)],
  },
  {
    kurikulum: 'K13',
    scope: 'SEMESTER',
    label: 'Kurikulum 2013 — Ujian Semester',
    fields: [
      { key: 'uh', label: 'Harian (UH)' },
      { key: 'pts', label: 'Nilai PTS' },
      { key: 'pas', label: 'PAS / PAT' },
    ],
    presets: [{ label: 'Standar (50:25:25)', values: [50, 25, 25] }],
  },
];

/**
 * The `!` rests on the list having an entry for each pairing of the two curricula and two scopes;
 * a new curriculum or scope needs its entries first. The same object comes back each time.
 */
export const groupOf = (kurikulum: Kurikulum, scope: Scope): WeightGroup =>
  WEIGHT_GROUPS.find(group => group.kurikulum === kurikulum && group.scope === scope)!;

/**
 * Config keys differ from the group's own names: K13 with SEMESTER becomes ['semester', 'k13'].
 */
const places = ({ kurikulum, scope }: WeightGroup) =>
  [scope === 'PTS' ? 'pts' : 'semester', kurikulum === 'K13' ? 'k13' : 'merdeka'] as const;

export function weightsOf(config: BobotConfig, group: WeightGroup): Record<string, number> {
  const [report, curriculum] = places(group);
  return config[report][curriculum];
}

/**
 * A missing weight or NaN counts as 0, so the total stays a number: 50 beside NaN gives 50, which
 * isn't 100 and therefore blocks saving.
 */
export const totalOf = (config: BobotConfig, group: WeightGroup): number =>
  Object.values(weightsOf(config, group)).reduce((sum, weight) => sum + (weight || 0), 0);

export function withWeights(
  config: BobotConfig,
  group: WeightGroup,
  change: Record<string, number>,
): BobotConfig {
  const [report, curriculum] = places(group);
  // Keys that the change doesn't name keep their weight: { uh: 40 } over 50, 25, 25 gives 40, 25,
  // 25, a total of 90 until another field is raised.
  const weights = { ...weightsOf(config, group), ...change };
  return toStoredBobotConfig({ ...config, [report]: { ...config[report], [curriculum]: weights } });
}

/** The group that keeps the weights from being saved: the one in sight, else one of its curriculum, else any. */
export function firstWrongGroup(config: BobotConfig, shown: WeightGroup): WeightGroup | undefined {
  // With every total at 100 this is empty, all three lookups below find nothing and the answer is
  // undefined.
  const wrong = WEIGHT_GROUPS.filter(group => totalOf(config, group) !== 100);
  return (
    wrong.find(group => group === shown) ??
    wrong.find(({ kurikulum }) => kurikulum === shown.kurikulum) ??
    wrong[0]
  );
}
