import type { Database } from '@/core/backend/database.types';
import { randomUuid } from '@/core/lib/uuid';

export type Announcement = Database['public']['Tables']['pengumuman']['Row'];

/** What the form edits. */
export type AnnouncementDraft = Omit<Announcement, AnnouncementStamp>;

/** What a save or the server fills in. */
type AnnouncementStamp = 'id_sekolah' | 'created_at' | 'updated_at' | 'pembuat_id' | 'pembuat_nama';

/** The id is made with the form: saved again after a lost answer, it is still one announcement. */
export const newAnnouncement = (): AnnouncementDraft => ({
  id: randomUuid(),
  judul: '',
  isi: '',
  is_for_guru: true,
  is_for_ortu: true,
  is_for_siswa: false,
  target_level: null,
  link_url: null,
  status: 'AKTIF',
});

export function draftOf(announcement: Announcement): AnnouncementDraft {
  const { id_sekolah, created_at, updated_at, pembuat_id, pembuat_nama, ...draft } = announcement;
  return draft;
}

export interface AnnouncementLevel {
  /** Colours of the kit: badges, notices, icons. */
  tone: 'trouble' | 'attention' | 'info';
  /** The word that stands beside it; ordinary news has none. */
  tag: 'PENTING' | 'PERINGATAN' | null;
}

/** How urgent an announcement is, wherever it is shown. Older rows also hold "DARURAT". */
export function announcementLevel(targetLevel: string | null | undefined): AnnouncementLevel {
  if (targetLevel === 'PENTING' || targetLevel === 'DARURAT') return { tone: 'trouble', tag: 'PENTING' };
  if (targetLevel === 'PERINGATAN') return { tone: 'attention', tag: 'PERINGATAN' };
  return { tone: 'info', tag: null };
}

const HAS_SCHEME_OR_PATH = /^([a-z][a-z0-9+.-]*:|\/)/i;

/** An attachment's address as it is stored: people leave the scheme out. Null for none. */
export function attachmentLink(typed: string): string | null {
  const link = typed.trim();
  return link && !HAS_SCHEME_OR_PATH.test(link) ? `https://${link}` : link || null;
}
