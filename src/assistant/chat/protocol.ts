import { callFunction } from '@/core/backend/functions';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { BriefingMood, NeloBriefing } from '../briefing/briefing';
import type { NeloLensResolution, NeloRole } from '../shared/neloRoleAccess';
import { recordedGender } from './sapaan';

export interface NeloChatMessage {
  id: string;
  role: 'user' | 'assistant';
  /** As typed or received, tags included. */
  content: string;
  /** "07.45" */
  timestamp: string;
  engine?: string;
  /** What an answer was given to. */
  request?: ChatRequest;
}

/** What the assistant is told of the day: the briefing's words, and none of the rows behind them. */
export interface NeloScopedContext {
  headline: string;
  ringkasan: string;
  kpi: string[];
  actionItems: string[];
  statusMood: BriefingMood | null;
}

export const scopedContext = (briefing: NeloBriefing): NeloScopedContext => ({
  headline: briefing.headline,
  ringkasan: briefing.ringkasanNarasi,
  kpi: briefing.scorecardCards.map(({ label, value, sub }) => `${label}: ${value} ${sub}`),
  actionItems: briefing.actionItems,
  statusMood: briefing.statusMood,
});

export interface Asker {
  user: SessionUser;
  /** The lens through which the question is asked. */
  lens: NeloRole;
  lenses: NeloLensResolution['availableRoles'];
  targetKelas: string;
  context: NeloScopedContext | null;
}

const REMEMBERED = 6;

/** `conversation` as it stood before the question. */
export function chatRequest(
  message: string,
  conversation: readonly NeloChatMessage[],
  { user, lens, lenses, targetKelas, context }: Asker,
) {
  return {
    message,
    history: conversation.slice(-REMEMBERED).map(({ role, content }) => ({ role, content })),
    userRole: lens,
    allRoles: lenses.map(({ role }) => role),
    rawRoles: user.role || '',
    userName: user.nama || 'Guru',
    userUsername: user.username || '',
    // Records of long ago hold lists where today's hold texts.
    userMapel: [user.mapel].flat().filter(Boolean).join(', '),
    userKelasTaught: typeof user.kelas === 'string' ? user.kelas : (JSON.stringify(user.kelas) ?? ''),
    waliKelas: user.wali_kelas || user.waliKelas || '',
    targetKelas,
    idSekolah: String(user.id_sekolah ?? ''),
    userGender: recordedGender(user.gender, user.jk),
    scopedContext: context,
  };
}

export type ChatRequest = ReturnType<typeof chatRequest>;

const NO_ANSWER = 'Maaf, saya tidak dapat memproses jawaban saat ini. Silakan coba lagi.';
const TROUBLE = 'Maaf, terjadi kendala saat menghubungkan ke asisten Nelo';

/** The assistant's answer, or what went wrong in its place: every question gets one. */
export async function askNelo(
  request: ChatRequest,
): Promise<{ content: string; engine?: string; isFailure?: boolean }> {
  const { ok, status, data, error } = await callFunction<{ reply?: string; engine?: string }>(
    'chat-nelo',
    request,
  );
  if (ok) return { content: data?.reply || NO_ANSWER, engine: data?.engine };
  console.error('[NeloChatWidget] Error send message:', error);
  // Without a connection there is only the browser's own, English word for it.
  const reason =
    status === 0 || !error ? '. Mohon periksa koneksi internet Anda atau coba sesaat lagi.' : `: ${error}`;
  return { content: `${TROUBLE}${reason}`, isFailure: true };
}
