import type { LensBriefing } from './briefing';
import { told } from './wording';

/** A day on leave: nobody is told to check in or to teach. What was planned stands there for whoever takes it over. */
export function onLeave(usual: LensBriefing, leave: string, date: string): LensBriefing {
  const lessons = usual.sections.find(([heading]) => heading?.startsWith('📋'));
  const noted = `Anda tercatat ${leave} hari ini`;
  return {
    headline: noted,
    statusMood: 'aman',
    actionItems: told(
      `${noted}, jadi tidak perlu melakukan presensi.`,
      lessons !== undefined && 'Pastikan tugas pengganti untuk kelas Anda sudah diketahui guru piket.',
    ),
    sections: [
      [
        '📌 STATUS KEHADIRAN',
        `Pada hari ${date} Anda tercatat ${leave}.`,
        `• Presensi Mandiri: Tidak diperlukan selama ${leave}`,
      ],
      ...(lessons ? [lessons] : []),
    ],
    scorecardCards: usual.scorecardCards.map(card =>
      card.label.startsWith('Presensi')
        ? { ...card, value: leave[0]!.toUpperCase() + leave.slice(1), sub: 'Sudah tercatat', color: 'purple' }
        : card,
    ),
  };
}
