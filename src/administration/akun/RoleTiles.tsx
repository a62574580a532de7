import { ToggleChips } from '@/ui/ToggleChip';
import { GIVEN_ROLES, holdsRole, toggledRole } from './roles';

interface RoleTilesProps {
  label: string;
  roles: readonly string[];
  onChange: (roles: string[]) => void;
}

/** The roles that can be given; others that the account holds stay as they are. */
export function RoleTiles({ label, roles, onChange }: RoleTilesProps) {
  const given = GIVEN_ROLES.map(({ key }) => key).filter(key => holdsRole(roles, key));
  return (
    <ToggleChips
      label={label}
      options={GIVEN_ROLES.map(({ key, label }) => ({ value: key, label }))}
      value={given}
      onChange={next => {
        const changed = GIVEN_ROLES.find(({ key }) => given.includes(key) !== next.includes(key));
        if (changed) onChange(toggledRole(roles, changed.key));
      }}
    />
  );
}
