import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { rowsOf } from '@/core/backend/paged';
import { todayWib } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { BriefingMood, BriefingScorecard, NeloBriefing, NeloLiveMetrik } from '../briefing/briefing';
import { buildNeloBriefing } from '../briefing/buildNeloBriefing';
import { loadNeloScopedData, SCOPED_DATA } from '../briefing/loadNeloScopedData';
import type { NeloRole } from '../shared/neloRoleAccess';

/** A day's briefing as the dialog shows it. */
export interface NeloDigest {
  tanggal: string;
  tipe: NeloRole;
  /** The homeroom class; null for other lenses. */
  target_kelas: string | null;
  headline: string;
  ringkasan_narasi: string;
  action_items: string[];
  scorecardCards: BriefingScorecard[];
  metrik: NeloLiveMetrik;
  status_mood: BriefingMood | null;
}

export interface DigestWish {
  user: SessionUser;
  date: string;
  role: NeloRole;
  kelas: string | null;
}

/** Who made a stored digest: what the dialog has stored itself is older than what it has just worked out. */
const BY_DIALOG = 'dialog';

/** Only these two leave a trace of the day; a homeroom lens without a class has none to leave. */
const isKept = ({ role, kelas }: DigestWish) =>
  role === 'kepala_sekolah' || (role === 'wali_kelas' && kelas !== null);

const keyOf = ({ user, date, role, kelas }: DigestWish) => ({
  id_sekolah: user.id_sekolah,
  tanggal: date,
  periode: 'harian',
  tipe: role,
  ...(role === 'wali_kelas' && { target_kelas: kelas! }),
});

async function readStored(wish: DigestWish) {
  const [newest] = rowsOf(
    await supabase
      .from('nelo_ai_digest')
      .select('action_items,status_mood,sumber:metrik->>sumber')
      .match(keyOf(wish))
      .order('updated_at', { ascending: false })
      .order('id')
      .limit(1),
  );
  return newest;
}

/** Leaves the day's digest for others to read. Nobody waits for it, and the demo may refuse. */
async function store(wish: DigestWish, briefing: NeloBriefing): Promise<void> {
  const { liveMetrik } = briefing;
  // The principal's digest is read by deputies, who don't learn from it whom the counsellor sees.
  const bk_summary = { ...liveMetrik.bk_summary, daftar_kasus: [] };
  const { error } = await supabase.from('nelo_ai_digest').insert({
    ...keyOf(wish),
    headline: briefing.headline,
    ringkasan_narasi: briefing.ringkasanNarasi,
    action_items: briefing.actionItems,
    metrik: { ...liveMetrik, bk_summary, sumber: BY_DIALOG } as unknown as Json,
    status_mood: briefing.statusMood,
    updated_at: new Date().toISOString(),
  });
  if (error) console.warn('[NELO-AI] Cache insert:', error);
}

const textsIn = (items: Json | undefined): string[] =>
  Array.isArray(items) ? items.filter(item => typeof item === 'string') : [];

const MOODS: readonly string[] = ['aman', 'perhatian', 'kritis'] satisfies BriefingMood[];
const isMood = (text: string | null | undefined): text is BriefingMood => MOODS.includes(text ?? '');

async function loadNeloDigest(wish: DigestWish): Promise<NeloDigest> {
  const { user, date, role, kelas } = wish;
  const request = { role, targetKelas: kelas, date, user };
  const [data, stored] = await Promise.all([
    loadNeloScopedData({ ...request, idSekolah: user.id_sekolah }),
    isKept(wish) ? readStored(wish) : undefined,
  ]);
  const briefing = buildNeloBriefing({ ...request, data });
  // Where records are still missing, as on the day before, an empty digest would stand all day.
  if (isKept(wish) && !stored && date <= todayWib() && briefing.statusMood) void store(wish, briefing);
  const given = stored?.sumber === BY_DIALOG ? undefined : stored;
  const items = textsIn(given?.action_items);
  return {
    tanggal: date,
    tipe: role,
    target_kelas: role === 'wali_kelas' ? kelas : null,
    headline: briefing.headline,
    ringkasan_narasi: briefing.ringkasanNarasi,
    action_items: items.length > 0 ? items : briefing.actionItems,
    scorecardCards: briefing.scorecardCards,
    metrik: briefing.liveMetrik,
    status_mood: isMood(given?.status_mood) ? given.status_mood : briefing.statusMood,
  };
}

/** A lens's digest of a day. The one before stays in sight until it is there. */
export const neloDigest = (wish: DigestWish) =>
  queryOptions({
    // Under the name of the data it is made from, which never stays on the device.
    queryKey: [
      SCOPED_DATA,
      'digest',
      wish.user.id_sekolah,
      wish.user.username,
      wish.role,
      wish.kelas,
      wish.date,
      wish.user.tahun_ajaran,
      wish.user.semester,
    ],
    enabled: Boolean(wish.user.id_sekolah),
    // The data behind it knows itself how long it is good.
    staleTime: 0,
    retry: false,
    networkMode: 'always',
    placeholderData: keepPreviousData,
    queryFn: () =>
      loadNeloDigest(wish).catch(error => {
        console.warn('[NELO-AI-MODAL] Load exception:', error);
        throw error;
      }),
  });
