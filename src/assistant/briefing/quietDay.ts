import { NO_RECORDS } from '@/core/lib/coverage';
import type { BriefingScorecard, LensBriefing } from './briefing';
import type { BriefingMeasures } from './measures';

/** What the lens would say of the day, cut down to one sentence and its meaning. */
const quiet = (
  usual: LensBriefing,
  date: string,
  { title, headline, meaning }: Record<'title' | 'headline' | 'meaning', string>,
): LensBriefing => ({
  headline,
  statusMood: null,
  actionItems: [meaning],
  sections: [[`📌 ${title}`, `${date}: ${headline}. ${meaning}`]],
  scorecardCards: usual.scorecardCards.map(card => ({ ...card, color: 'slate' })),
});

const NOT_EXPECTED = { value: 'Libur', sub: 'Tidak Wajib Hadir' };

const isMissing = ({ label, value }: BriefingScorecard) => label.startsWith('Presensi') && value !== 'Hadir';

/** On a day without school nobody is behind with anything. */
export function orHoliday(
  usual: LensBriefing,
  { holiday, date }: BriefingMeasures,
  meaning = 'Tidak ada kegiatan belajar mengajar yang perlu dipantau.',
): LensBriefing {
  if (!holiday) return usual;
  const rest = quiet(usual, date, { title: 'HARI LIBUR', headline: `Hari libur: ${holiday}`, meaning });
  const cards = rest.scorecardCards.map(card => (isMissing(card) ? { ...card, ...NOT_EXPECTED } : card));
  return { ...rest, scorecardCards: cards };
}

/** The same, and of a morning of which nobody has written anything yet there is as little to tell. */
export function orQuiet(usual: LensBriefing, measures: BriefingMeasures): LensBriefing {
  const { holiday, isRollTaken, isUnplanned, sessions, teachersPresent, notes, empty, missed } = measures;
  const isSilent = !isRollTaken && !isUnplanned && sessions + teachersPresent + notes + empty + missed === 0;
  if (holiday || !isSilent) return orHoliday(usual, measures);
  return quiet(usual, measures.date, {
    title: 'MENUNGGU CATATAN',
    headline: `${NO_RECORDS} untuk hari ini`,
    meaning: 'Ringkasan terisi setelah presensi dan jurnal pertama masuk.',
  });
}
