/*
 * Shows the user's initial as a button and fetches the credential editor's code on a press, not
 * together with the launcher. One piece of state then decides whether the editor is absent, open
 * or closed.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { screen } from '@/core/app/screen';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Avatar } from '@/ui/Avatar';

const CredentialEditor = screen(() => import('../office/CredentialEditor'), 'CredentialEditor');

/** Where everybody changes the own password, also those whom the office's pages are closed to. */
export function AccountButton({ record }: { record: SessionUser }) {
  // Once loaded, the editor stays mounted: closing only passes it open as false, and 'unused'
  // never comes back.
  const [dialog, setDialog] = useState<'unused' | 'open' | 'closed'>('unused');
  // The state changes after the load succeeds, so a failed load leaves the dialog as it was and
  // the button can be pressed again.
  const open = () =>
    CredentialEditor.load().then(
      () => setDialog('open'),
      () =>
        dialogService.toast(
          'Pengaturan akun belum bisa dibuka',
          'error',
          'Periksa koneksi internet, lalu coba lagi.',
        ),
    );
  return (
    <>
      <button
        type="button"
        aria-label="Pengaturan Akun"
        title="Pengaturan Akun"
        onClick={open}
        className="grid size-11 place-items-center rounded-control transition-colors hover:bg-ink/6"
      >
        <Avatar name={record.nama?.trim().charAt(0) ?? ''} />
      </button>
      {dialog !== 'unused' && (
        <CredentialEditor record={record} open={dialog === 'open'} onClose={() => setDialog('closed')} />
      )}
    </>
  );
}
