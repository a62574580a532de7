/*
 * Draws one page of accounts as a table, with a card for phones that repeats the roles and the row
 * actions. It keeps no state: what a row shows is worked out from its account on each render, and
 * a click hands the account back to the caller through onEdit, onToggle or an action that
 * actionsOf built. A blocked role overrides the rest of the row, which then turns muted, loses its
 * edit click and shows neither roles nor teaching load.
 */
import { Crown } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { Person } from '@/ui/Person';
import { type RowAction, RowActions } from '@/ui/RowActions';
import { Switch } from '@/ui/Switch';
import { Table } from '@/ui/Table';
import { isBlocked, roleKeys } from '../staff/roleText';
import type { Account } from './queries';
import { isTeacher, roleBadges } from './roles';
import { summarizeTeachingLoad } from './teaching';

interface AccountTableProps {
  accounts: readonly Account[];
  /** Number of the first row, counted over all pages. */
  firstNumber: number;
  ownUsername: string;
  /**
   * Called for the table cell and again for the card, so it should do no more than build the list.
   * The card looks each label up in SHORT by its exact text: 'Hapus Akun' becomes 'Hapus', while a
   * label without an entry stays whole.
   */
  actionsOf: (account: Account) => RowAction[];
  onEdit: (account: Account) => void;
  onToggle: (account: Account) => void;
}

export function AccountTable({
  accounts,
  firstNumber,
  ownUsername,
  actionsOf,
  onEdit,
  onToggle,
}: AccountTableProps) {
  const status = (account: Account) => {
    // Names what a press will do, not the present state: a blocked account has its switch off and
    // reads 'Aktifkan Akun'.
    const label = isBlocked(account.role) ? 'Aktifkan Akun' : 'Blokir Akun';
    return (
      <span title={label}>
        <Switch aria-label={label} checked={!isBlocked(account.role)} onChange={() => onToggle(account)} />
      </span>
    );
  };
  return (
    <Table
      label="Akun"
      rows={accounts}
      rowKey={({ username }) => username}
      rowClass={({ role }) => (isBlocked(role) ? 'bg-sunken text-muted' : undefined)}
      columns={[
        { key: 'no', title: 'No', phone: 'hide', cell: (_, index) => firstNumber + index },
        {
          key: 'identitas',
          title: 'Identitas Kredensial',
          phone: 'title',
          className: 'min-w-52',
          cell: account => (
            <Identity account={account} isOwn={account.username === ownUsername} onEdit={onEdit} />
          ),
        },
        { key: 'peran', title: 'Peran & Hak Akses (Multi-Role)', className: 'min-w-44', cell: Roles },
        { key: 'beban', title: 'Beban Mengajar', className: 'min-w-48 max-w-72', cell: TeachingLoad },
        { key: 'status', title: 'Status', phone: 'side', cell: status },
        {
          key: 'aksi',
          title: 'Keamanan & Aksi',
          phone: 'hide',
          cell: account => <RowActions actions={actionsOf(account)} />,
        },
      ]}
      card={account => (
        <>
          <div className="mt-2 pl-12 empty:hidden">
            <Roles {...account} />
          </div>
          <RowActions
            labelled
            actions={actionsOf(account).map(action => ({
              ...action,
              label: SHORT[action.label] ?? action.label,
            }))}
            className="-mx-4 mt-3 -mb-3"
          />
        </>
      )}
    />
  );
}

/** What fits under an icon when five share a phone's width. */
const SHORT: Record<string, string> = {
  'Reset Password': 'Password',
  'Kelola Role': 'Role',
  'Edit Profil': 'Edit',
  'Login Sebagai': 'Login',
  'Hapus Akun': 'Hapus',
};

interface IdentityProps {
  account: Account;
  isOwn: boolean;
  onEdit: (account: Account) => void;
}

/**
 * An empty name gets the fallback just as null does, because of ||. A blocked account passes no
 * onClick at all, so its name can't open the form.
 */
const Identity = ({ account, isOwn, onEdit }: IdentityProps) => (
  <Person
    name={account.nama || 'Tanpa Nama'}
    note={`@${account.username}`}
    onClick={isBlocked(account.role) ? undefined : () => onEdit(account)}
    className={cx(isBlocked(account.role) && 'grayscale')}
  >
    {isOwn && <Badge tone="accent">Anda</Badge>}
  </Person>
);

/**
 * Serves as a cell function that takes the account and, in the card, as a component whose props
 * are the account's fields spread out.
 */
function Roles({ role }: Account) {
  if (isBlocked(role)) return <Badge>Akses Diblokir</Badge>;
  const badges = roleBadges(role);
  // Null instead of an empty span leaves the card's wrapper without children, so its empty:hidden
  // removes the margin as well.
  if (badges.length === 0) return null;
  return (
    <span className="flex flex-wrap gap-1">
      {badges.map(({ key, label, tone }) => (
        <Badge key={key} tone={tone} icon={key === 'super_admin' ? Crown : undefined}>
          {label}
        </Badge>
      ))}
    </span>
  );
}

function TeachingLoad(account: Account) {
  // A dash says that a teaching load doesn't apply here; a teacher without subjects gets 'Belum
  // diatur' instead.
  if (isBlocked(account.role) || !isTeacher(roleKeys(account.role))) return '-';
  // Each mapel becomes a React key below, so the summary must name a subject only once.
  const subjects = summarizeTeachingLoad(account);
  // Saving writes '-' for no homeroom class, so that counts as empty too.
  const { wali_kelas } = account;
  return (
    <div className="space-y-1">
      {subjects.length === 0 && <span className="text-muted">Belum diatur</span>}
      {subjects.map(({ mapel, kelas }) => (
        <div key={mapel} className="min-w-0">
          <p className="truncate font-medium" title={mapel}>
            {mapel}
          </p>
          {kelas.length > 0 && (
            <p className="truncate text-muted text-xs" title={kelas.join(', ')}>
              Kelas {kelas.join(', ')}
            </p>
          )}
        </div>
      ))}
      {wali_kelas && wali_kelas !== '-' && <Badge tone="accent">Wali Kelas {wali_kelas}</Badge>}
    </div>
  );
}
