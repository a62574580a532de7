import type { LensBriefing } from './briefing';
import type { BriefingMeasures } from './measures';
import type { NeloScopedData } from './scopedData';

/** Whether nobody has written anything of the day yet. */
const isSilent = ({ isRollTaken, sessions, teachersPresent, notes, empty, isUnplanned }: BriefingMeasures) =>
  !isRollTaken && !isUnplanned && sessions + teachersPresent + notes + empty === 0;

/** Of a day without any record there is nothing to praise: a holiday, or a morning before the first lesson. */
export function orQuiet(
  usual: LensBriefing,
  measures: BriefingMeasures,
  { isHoliday, holidayName }: NeloScopedData,
): LensBriefing {
  if (!isSilent(measures)) return usual;
  const headline = isHoliday ? `Hari libur: ${holidayName}` : 'Belum ada catatan untuk hari ini';
  const meaning = isHoliday
    ? 'Tidak ada kegiatan belajar mengajar yang perlu dipantau.'
    : 'Ringkasan terisi setelah presensi dan jurnal pertama masuk.';
  return {
    headline,
    statusMood: 'aman',
    actionItems: [meaning],
    sections: [
      [`📌 ${isHoliday ? 'HARI LIBUR' : 'MENUNGGU CATATAN'}`, `${measures.date}: ${headline}. ${meaning}`],
    ],
    scorecardCards: usual.scorecardCards.map(card => ({
      ...card,
      sub: card.sub === 'Aman' ? 'Belum ada catatan' : card.sub,
      color: 'slate',
    })),
  };
}
