/*
 * Lists a school's announcements and lets them be created, edited and deleted. The rows come from
 * one query; the form beside the table works on a draft kept here, next to the copy it was filled
 * from. Opening sets both, typing replaces the draft, and closing clears the draft alone. Nothing
 * here puts a saved or deleted row into the list: the mutations invalidate the query, and the list
 * is read again.
 */
import { Megaphone, Paperclip, Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import { clockWithColon, formatShortDate } from '@/core/lib/dates';
import { isSafeUrl } from '@/core/lib/html';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Table } from '@/ui/Table';
import { AnnouncementForm } from './AnnouncementForm';
import {
  type Announcement,
  type AnnouncementDraft,
  announcementLevel,
  draftOf,
  newAnnouncement,
} from './announcement';
import { deleteAnnouncement } from './mutations';
import { useAllAnnouncements } from './queries';

/**
 * Shows when the announcement was made, not when it was last edited. It serves the table's date
 * column and, as that column is hidden on phones, the card there.
 */
function writtenAt({ created_at }: Announcement): string {
  const moment = new Date(created_at);
  // On tablets the time may stand beneath the day, which itself stays whole.
  return `${formatShortDate(moment).replaceAll(' ', '\u00a0')}, ${clockWithColon(moment)}`;
}

/**
 * The badge has two wordings, of which the screen's width shows one. For a row with "DARURAT" a
 * phone reads PENTING, the tag, and a wider screen DARURAT, the stored word. A level without a tag
 * reads the same on both: its own word, or INFO when it is null or empty.
 */
function Title({ announcement }: { announcement: Announcement }) {
  // The link is checked again before it is drawn, as it comes from the database and not straight
  // from the form. One that fails is left out, and the title stands alone.
  const { judul, target_level, link_url } = announcement;
  const { tone, tag } = announcementLevel(target_level);
  return (
    <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <Badge tone={tone}>
        <span className="sm:hidden">{tag ?? (target_level || 'INFO')}</span>
        <span className="max-sm:hidden">{target_level || 'INFO'}</span>
      </Badge>
      <span className="font-medium">
        {judul}
        {link_url && isSafeUrl(link_url) && (
          <a
            href={link_url}
            target="_blank"
            rel="noopener noreferrer"
            title="Buka Lampiran"
            aria-label="Buka Lampiran"
            className="relative ml-1.5 inline-block align-middle text-accent after:absolute after:-inset-3 hover:text-accent-strong"
          >
            <Paperclip className="size-4" />
          </a>
        )}
      </span>
    </span>
  );
}

/**
 * Anything but AKTIF gets the neutral tone and is shown as stored, so an unfamiliar status still
 * reads as itself.
 */
const Status = ({ status }: Announcement) => (
  <Badge tone={status === 'AKTIF' ? 'good' : 'neutral'}>{status}</Badge>
);

/**
 * With no flag set the span stays empty. From sm up to lg the badges stand in a column, which
 * keeps that table column narrow.
 */
const Audience = ({ is_for_guru, is_for_ortu, is_for_siswa }: Announcement) => (
  <span className="inline-flex gap-1 sm:max-lg:flex-col sm:max-lg:items-start">
    {is_for_guru && <Badge>Guru</Badge>}
    {is_for_ortu && <Badge>Ortu</Badge>}
    {is_for_siswa && <Badge>Siswa</Badge>}
  </span>
);

/**
 * Resolves in either case: a refusal ends it silently, and a failed delete is told to the user
 * here. The click handler can therefore leave the promise alone.
 */
async function askAndDelete(announcement: Announcement): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Hapus pengumuman?',
    text: 'Data yang dihapus tidak bisa dikembalikan!',
    icon: 'warning',
    danger: true,
    restsOn: [],
    confirmButtonText: 'Ya, hapus!',
    showCancelButton: true,
  });
  if (!isConfirmed) return;
  try {
    // Takes the whole row, because the delete also needs its school and its updated_at. It
    // refreshes the list itself.
    await deleteAnnouncement(announcement);
    dialogService.fire('Terhapus!', 'Data berhasil dihapus.', 'success');
  } catch (error) {
    tellFailure(error);
  }
}

/**
 * Draws nothing without a session. The split lets AnnouncementManager call its hooks with a user
 * that is certain to be there.
 */
export function ManajemenPengumuman() {
  const user = useSession();
  return user && <AnnouncementManager user={user} />;
}

/**
 * The list and the saves both rest on this user: the school selects the rows, and the name is
 * written into what is saved.
 */
function AnnouncementManager({ user }: { user: SessionUser }) {
  const announcements = useAllAnnouncements(user.id_sekolah);
  const [draft, setDraft] = useState<AnnouncementDraft | null>(null);
  // Outlives the draft on closing, so the form's title doesn't change from editing to creating as
  // it goes away.
  const [stored, setStored] = useState<AnnouncementDraft | null>(null);
  // Opens the form for a row, or with null for a new announcement.
  const open = (announcement: Announcement | null) => {
    // Null stays null here. For a row, the fields that a save or the server fills in are dropped,
    // so they can't show up among the changes.
    const filled = announcement && draftOf(announcement);
    // Draft and stored copy begin as the same object. That holds because the form replaces the
    // draft with a new object and never writes into it; otherwise no change would be found on
    // saving.
    setStored(filled);
    // Made anew at each opening, so two announcements written one after the other get different
    // ids.
    setDraft(filled ?? newAnnouncement());
  };
  const create = (
    <Button variant="primary" icon={Plus} onClick={() => open(null)}>
      Buat Pengumuman
    </Button>
  );

  return (
    <Page>
      <PageHeader
        title="Manajemen Pengumuman"
        note="Kelola dan siarkan pengumuman untuk Guru, Orang Tua, dan Siswa."
        actions={create}
      />
      <Card flush>
        <AsyncView
          query={announcements}
          errorTitle="Gagal memuat daftar pengumuman."
          empty={<EmptyState icon={Megaphone} title="Belum ada pengumuman." />}
        >
          {rows => (
            <Table
              label="Pengumuman"
              rows={rows}
              rowKey={row => row.id}
              columns={[
                {
                  key: 'tanggal',
                  title: 'Tanggal',
                  className: 'tabular-nums lg:whitespace-nowrap',
                  phone: 'hide',
                  cell: writtenAt,
                },
                {
                  key: 'judul',
                  title: 'Judul',
                  className: 'w-full max-w-0',
                  phone: 'title',
                  // The text is cut to one line here and hidden on phones, where the card shows up
                  // to three lines of it.
                  cell: row => (
                    <>
                      <Title announcement={row} />
                      <p className="mt-0.5 truncate text-muted max-sm:hidden">{row.isi}</p>
                    </>
                  ),
                },
                { key: 'audiens', title: 'Audiens', cell: row => <Audience {...row} /> },
                { key: 'status', title: 'Status', cell: row => <Status {...row} /> },
                {
                  key: 'aksi',
                  title: 'Aksi',
                  phone: 'side',
                  // Edit takes the row as it is listed at the click. A later reload of the list
                  // leaves the open form as it is.
                  cell: row => (
                    <div className="flex">
                      <IconButton icon={Pencil} label="Edit" onClick={() => open(row)} />
                      <IconButton
                        icon={Trash2}
                        label="Hapus"
                        variant="danger"
                        onClick={() => askAndDelete(row)}
                      />
                    </div>
                  ),
                },
              ]}
              card={row => (
                <>
                  <p className="mt-1 line-clamp-3 text-muted text-sm">{row.isi}</p>
                  <div className="mt-2 flex flex-wrap items-center gap-x-2 gap-y-1 text-muted text-xs">
                    <Status {...row} />
                    <Audience {...row} />
                    {writtenAt(row)}
                  </div>
                </>
              )}
            />
          )}
        </AsyncView>
      </Card>
      <AnnouncementForm
        author={user}
        draft={draft}
        stored={stored}
        onChange={setDraft}
        onClose={() => setDraft(null)}
      />
    </Page>
  );
}
