/*
 * Shows the school's login accounts page by page and lets an administrator search, filter, create,
 * edit, block, delete and sign in as them. The filter state feeds the query, its rows go to the
 * table, and the table hands an account back to the callbacks defined here. Blocking and deleting
 * ask first and then run a mutation through carryOut, while the form, the password reset and the
 * role editor each have an opening that holds the account they were opened for. Checks on the
 * user's own account and on super admins come before any question is asked.
 */
import { useQuery } from '@tanstack/react-query';
import { KeyRound, LogIn, Pencil, Plus, ShieldCheck, Trash2, UsersRound } from 'lucide-react';
import { useState } from 'react';
import { carryOut } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { impersonateUser } from '@/core/session/impersonation';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Pager } from '@/ui/Pager';
import type { RowAction } from '@/ui/RowActions';
import { SearchField } from '@/ui/SearchField';
import { readInitialPassword } from '../staff/newLogin';
import { isBlocked, isSuperAdmin } from '../staff/roleText';
import { useOpening } from '../useOpening';
import { AccountFormDialog } from './AccountFormDialog';
import { AccountTable } from './AccountTable';
import { deleteAccount, toggleAccountBlock } from './mutations';
import { type Account, type AccountFilter, ALL_ACCOUNTS, accountPage, PAGE_SIZE } from './queries';
import { ResetPasswordDialog } from './ResetPasswordDialog';
import { RoleEditorDialog } from './RoleEditorDialog';
import { ACCOUNT_ROLE_OPTIONS } from './roles';

/**
 * The value 'all' means no restriction; the filter bar compares with it to count the active
 * filters. The const assertion keeps the values as literals, which the filter's type can rely on.
 */
const STATUS = [
  { value: 'all', label: 'Semua Status' },
  { value: 'aktif', label: 'Aktif' },
  { value: 'nonaktif', label: 'Terblokir / Nonaktif' },
] as const;
const ROLES = [
  { value: 'all', label: 'Semua Akses (Role)' },
  ...ACCOUNT_ROLE_OPTIONS.map(({ key, label }) => ({ value: key, label })),
];

/**
 * Gives back undefined without waiting for the dialog, so an async function can refuse and leave
 * in one return statement.
 */
const refuse = (text: string) => void dialogService.fire('Ditolak', text, 'error');

/**
 * Blocks an active account or unblocks a blocked one after a confirmation.
 */
async function askAndToggle(user: SessionUser, account: Account): Promise<void> {
  const { username } = account;
  // Comes before the question, so nobody can lock himself out by confirming too quickly.
  if (username === user.username) {
    void dialogService.fire('Ditolak', 'Anda tidak dapat memblokir akun Anda sendiri.', 'warning');
    return;
  }
  // Read once, so that the question and the success text agree. For a blocked account they say
  // 'mengaktifkan kembali' and 'diaktifkan', for an active one 'memblokir' and 'dinonaktifkan'.
  const wasBlocked = isBlocked(account.role);
  const { isConfirmed } = await dialogService.fire({
    title: 'Konfirmasi',
    html: (
      <>
        Apakah Anda yakin ingin <b>{wasBlocked ? 'mengaktifkan kembali' : 'memblokir'}</b> akun{' '}
        <b>@{username}</b>?
      </>
    ),
    icon: 'question',
    showCancelButton: true,
    confirmButtonText: 'Ya, Lanjutkan',
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  const state = wasBlocked ? 'diaktifkan' : 'dinonaktifkan';
  // The mutation is passed as a function, so it starts only when carryOut calls it. It works out
  // the direction again from the same account object, which keeps it in step with the texts above.
  await carryOut(
    'Menyimpan...',
    () => toggleAccountBlock(user.id_sekolah, account),
    `Akun @${username} telah ${state}`,
  );
}

/**
 * Refuses the user's own account first, then a super admin's, and only then asks.
 */
async function askAndDelete(user: SessionUser, { username, nama, role }: Account): Promise<void> {
  if (username === user.username) return refuse('Anda tidak dapat menghapus akun Anda sendiri!');
  if (isSuperAdmin(role))
    return refuse(
      'Akun Super Admin hanya dapat dikelola dan dihapus secara manual langsung melalui database.',
    );
  const { isConfirmed } = await dialogService.fire({
    title: 'Hapus Kredensial?',
    html: (
      <>
        Anda akan menghapus akun <b>@{username}</b> secara permanen dari sistem.
        <br />
        <b>Peringatan: Tindakan ini tidak dapat dibatalkan!</b>
      </>
    ),
    icon: 'warning',
    danger: true,
    restsOn: [],
    showCancelButton: true,
    confirmButtonText: 'Ya, Hapus Permanen',
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  const done = `Akun @${username} berhasil dihapus permanen.`;
  // The name and role go along as the row showed them; deleteAccount hands them to deleteRow
  // beside the key, apart from the username that identifies the account.
  await carryOut('Menghapus...', () => deleteAccount(user.id_sekolah, { username, nama, role }), done);
}

/**
 * Turns a failure into a dialog, so the promise that the click handler gets back doesn't reject
 * when impersonateUser does.
 */
const actAs = (user: SessionUser, username: string) =>
  impersonateUser(username, user).catch(error => void dialogService.fire('Gagal', messageOf(error), 'error'));

/**
 * Renders nothing until there is a session. The split lets AccountManager call its hooks
 * unconditionally with a user that is certain to exist.
 */
export function DataAkun() {
  const user = useSession();
  return user && <AccountManager user={user} />;
}

function AccountManager({ user }: { user: SessionUser }) {
  const { id_sekolah } = user;
  const [filter, setFilter] = useState<AccountFilter>(ALL_ACCOUNTS);
  const accounts = useQuery(accountPage(id_sekolah, filter));
  // A null account means a new one, which comes with an initial password; editing passes the
  // account and a null password. The dialogs below take their openings' key as React key, because
  // state started from an account's values isn't started again while the same instance stays
  // mounted.
  const form = useOpening<{ account: Account | null; initialPassword: string | null }>();
  const reset = useOpening<Account>();
  const roles = useOpening<Account>();
  // Every new search or filter goes back to page 1, since the old page may not exist in a shorter
  // result. Typing a search on page 4 keeps status and role but asks for page 1. The pager sets
  // the filter directly, as this would otherwise be the wrong place to keep the other values and
  // move on.
  const narrow = (change: Partial<AccountFilter>) =>
    setFilter(current => ({ ...current, page: 1, ...change }));

  // The password is read before the form opens, so a failed read leaves the form closed and shows
  // the reason.
  async function createAccount() {
    try {
      form.open({ account: null, initialPassword: await readInitialPassword() });
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    }
  }

  // A super admin's roles aren't edited here; the user gets an explanation in place of the dialog.
  function openRoleEditor(account: Account) {
    if (!isSuperAdmin(account.role)) return roles.open(account);
    const text =
      'Role Super Admin bersifat permanen dan hanya dapat dimodifikasi secara manual langsung melalui database.';
    void dialogService.fire('Akses Terproteksi', text, 'info');
  }

  // AccountTable shortens these labels for phones by their exact text, so a renamed label needs
  // its entry there renamed too.
  function actionsOf(account: Account): RowAction[] {
    // Locks everything but deletion, which stays possible for a blocked account.
    const disabled = isBlocked(account.role);
    return [
      { label: 'Reset Password', icon: KeyRound, disabled, onClick: () => reset.open(account) },
      { label: 'Kelola Role', icon: ShieldCheck, disabled, onClick: () => openRoleEditor(account) },
      {
        label: 'Edit Profil',
        icon: Pencil,
        disabled,
        onClick: () => form.open({ account, initialPassword: null }),
      },
      { label: 'Login Sebagai', icon: LogIn, disabled, onClick: () => actAs(user, account.username) },
      { label: 'Hapus Akun', icon: Trash2, danger: true, onClick: () => askAndDelete(user, account) },
    ];
  }

  const dialog = { idSekolah: id_sekolah, ownUsername: user.username };
  // Row numbers follow the page that came with the rows, not the one in the filter, so they fit
  // what is on screen: page 1 starts at 1, page 3 at 2 * PAGE_SIZE + 1. The filter bar counts
  // status and role only, so 'aktif' with all roles gives 1, and its reset leaves the search text
  // alone.
  return (
    <Page>
      <PageHeader
        title="Akses Login Guru"
        note="Manajemen kredensial, role, dan keamanan akun"
        actions={
          <Button variant="primary" icon={Plus} onClick={createAccount}>
            Buat Kredensial Baru
          </Button>
        }
      />
      <FilterBar
        search={
          <SearchField
            value={filter.search}
            onChange={search => narrow({ search })}
            placeholder="Cari Username / Nama..."
          />
        }
        active={Number(filter.status !== 'all') + Number(filter.role !== 'all')}
        onReset={() => narrow({ status: 'all', role: 'all' })}
        count={accounts.data && `${accounts.data.total} Akun Terdaftar`}
      >
        <CustomDropdown
          aria-label="Status"
          options={STATUS}
          value={filter.status}
          onChange={status => narrow({ status })}
        />
        <CustomDropdown
          aria-label="Hak akses"
          options={ROLES}
          value={filter.role}
          onChange={role => narrow({ role })}
        />
      </FilterBar>
      <Card flush>
        <AsyncView
          query={accounts}
          errorTitle="Gagal memuat data akun"
          isEmpty={({ rows }) => rows.length === 0}
          empty={<EmptyState icon={UsersRound} title="Belum ada kredensial yang sesuai." />}
        >
          {({ rows, page }) => (
            <AccountTable
              accounts={rows}
              firstNumber={(page - 1) * PAGE_SIZE + 1}
              ownUsername={user.username}
              actionsOf={actionsOf}
              onEdit={account => form.open({ account, initialPassword: null })}
              onToggle={account => askAndToggle(user, account)}
            />
          )}
        </AsyncView>
      </Card>
      <Pager
        page={filter.page}
        pageSize={PAGE_SIZE}
        total={accounts.data?.total ?? 0}
        onChange={page => setFilter({ ...filter, page })}
      />
      {form.value && (
        <AccountFormDialog
          key={`form ${form.key}`}
          idSekolah={id_sekolah}
          {...form.value}
          isOpen={form.isOpen}
          onClose={form.close}
        />
      )}
      {reset.value && (
        <ResetPasswordDialog
          key={`reset ${reset.key}`}
          account={reset.value}
          isOpen={reset.isOpen}
          onClose={reset.close}
        />
      )}
      {roles.value && (
        <RoleEditorDialog
          key={`roles ${roles.key}`}
          {...dialog}
          account={roles.value}
          isOpen={roles.isOpen}
          onClose={roles.close}
        />
      )}
    </Page>
  );
}
