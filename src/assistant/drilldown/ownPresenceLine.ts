/*
 * Finds the user's row among the attendance entries and combines it with the card to tell whether
 * they have checked in.
 */
import { groupOf } from '@/executive/shared/teacherRadar';
import { isOwnRow } from '../briefing/ownPresence';
import type { DrilldownContext, DrilldownItem } from './drilldown';

/**
 * Falls back to the first row when none matches; an empty list gives undefined, hence the optional
 * access in callers.
 */
export const ownEntry = ({ metrik: { guru_presensi }, user }: DrilldownContext) =>
  guru_presensi.daftar_guru.find(entry => isOwnRow(entry, user)) ?? guru_presensi.daftar_guru[0];

const saysPresent = ({ card }: DrilldownContext) => /hadir/i.test(String(card.value));

/** Whether the user has checked in, and the line that says so. */
export function ownPresenceLine(
  context: DrilldownContext,
  somebody: string,
): { isIn: boolean; line: DrilldownItem } {
  const { card, user } = context;
  const own = ownEntry(context);
  const group = own && groupOf(own.status);
  // Either source is enough: a card without "hadir" still counts as checked in when the row's
  // group is terlambat, and the tag is then an amber "Terlambat".
  const isIn = saysPresent(context) || (group !== undefined && group !== 'sakit');
  const presence = group === 'terlambat' ? 'Terlambat' : 'Hadir Tepat';
  return {
    isIn,
    line: {
      title: `Presensi Masuk Hari Ini: ${user.nama || somebody}`,
      subtitle: isIn
        ? `Jam Masuk: ${own?.jam_masuk_formatted || card.sub || '-'} WIB`
        : card.sub || 'Belum melakukan presensi masuk pagi',
      tag: isIn ? presence : String(card.value || 'Belum Absen'),
      tagColor: isIn ? (presence === 'Terlambat' ? 'amber' : 'emerald') : 'rose',
      detail: own?.keterangan ? `Keterangan: ${own.keterangan}` : undefined,
    },
  };
}
