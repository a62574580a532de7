/*
 * Picks the detail that opens behind a briefing card. The role's own cases are tried first, then
 * the school-wide ones, and the first pattern that matches the caption builds the result from the
 * card, the class, the metrics and the user.
 */
import { Sparkles } from 'lucide-react';
import type { BriefingScorecard, NeloLiveMetrik } from '../briefing/briefing';
import type { NeloRole } from '../shared/neloRoleAccess';
import type { DrilldownCase, DrilldownContext, KpiDrilldown } from './drilldown';
import { SCHOOL_CASES } from './schoolCases';
import { CURRICULUM_CASES, EMPLOYEE_CASES, OFFICE_CASES, TEACHER_CASES } from './staffCases';
import { COUNSELLING_CASES, HOMEROOM_CASES, STUDENT_AFFAIRS_CASES } from './studentCases';

const LENS_CASES: Partial<Record<NeloRole, readonly DrilldownCase[]>> = {
  guru_bk: COUNSELLING_CASES,
  wali_kelas: HOMEROOM_CASES,
  waka_kurikulum: CURRICULUM_CASES,
  waka_kesiswaan: STUDENT_AFFAIRS_CASES,
  guru_mapel: TEACHER_CASES,
  staf_tu: OFFICE_CASES,
  pegawai: EMPLOYEE_CASES,
};

/** What stands behind a card of the briefing: the first detail whose words its caption holds. */
export function buildKpiDrilldown(
  card: BriefingScorecard,
  role: NeloRole,
  targetKelas: string | null | undefined,
  metrik: NeloLiveMetrik,
  user: DrilldownContext['user'],
): KpiDrilldown {
  // The patterns are lowercase without an i flag, so "Siswa Hadir" matches only once lowered.
  const caption = card.label.toLowerCase();
  const found = [...(LENS_CASES[role] ?? []), ...SCHOOL_CASES].find(([words]) => words.test(caption));
  if (found) {
    // The card's value comes first so that a case returning its own badgeValue overwrites it.
    return { badgeValue: card.value, ...found[1]({ card, kelas: targetKelas || '-', metrik, user }) };
  }
  // With no items, the card's figure is carried by emptyMessage.
  return {
    title: card.label,
    subtitle: card.sub || 'Rincian data metrik analitik Nelo AI.',
    badgeValue: card.value,
    badgeLabel: card.label,
    color: card.color,
    icon: Sparkles,
    items: [],
    emptyMessage: `Informasi metrik ${card.label}: ${card.value} (${card.sub || 'Tercatat'}).`,
  };
}
