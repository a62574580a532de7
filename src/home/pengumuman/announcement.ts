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
