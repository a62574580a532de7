/*
 * Asks for confirmation and then takes the step that fits the member's status: deactivation for
 * somebody active, permanent deletion for somebody already inactive. One call takes at most one of
 * these steps, so removing an active member completely needs two confirmed rounds. If the question
 * is declined, nothing is written.
 */
import type { ReactNode } from 'react';
import { carryOut } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { deactivateStaff, deleteStaffPermanently } from './mutations';
import type { StaffMember } from './staffMember';

async function ask(title: string, html: ReactNode, confirmButtonText: string): Promise<boolean> {
  const question = { title, html, confirmButtonText, cancelButtonText: 'Batal', icon: 'warning' } as const;
  const { isConfirmed } = await dialogService.fire({
    ...question,
    danger: true,
    restsOn: [],
    showCancelButton: true,
  });
  return isConfirmed;
}

/** Whoever has left is taken off active duty first; only then can the record be deleted. */
export async function askAndRemove(member: StaffMember): Promise<void> {
  const name = <b>{member.nama}</b>;
  // An unset status fails this test and leads to the milder step.
  if (member.status_aktif === false) {
    const text = (
      <>
        Anda yakin ingin <b>menghapus permanen</b> data pegawai {name}?
        <br />
        Akun login yang tertaut akan terhapus selamanya dari sistem. Tindakan ini tidak dapat dibatalkan.
      </>
    );
    if (await ask('Hapus Pegawai Permanen?', text, 'Ya, Hapus Permanen')) {
      const done = 'Data pegawai dan akunnya telah dihapus permanen!';
      await carryOut('Menghapus Permanen...', () => deleteStaffPermanently(member), done);
    }
    // Also reached after a refusal, so a declined deletion does not run on into the question about
    // deactivating.
    return;
  }
  const text = (
    <>
      Anda yakin ingin me-nonaktifkan data pegawai {name}?
      <br />
      Akun login yang terkait (jika ada) akan ikut diblokir.
    </>
  );
  if (await ask('Nonaktifkan Pegawai?', text, 'Ya, Nonaktifkan')) {
    // A function here, because the closing sentence about the login is known only once
    // deactivateStaff has returned it.
    const done = (login: string) => `Data pegawai di-nonaktifkan (Soft Delete). ${login}`;
    await carryOut('Menonaktifkan...', () => deactivateStaff(member), done);
  }
}
