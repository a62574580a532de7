import { cx } from '@/ui/cx';
import { ScrollStrip } from '@/ui/ScrollStrip';
import type { NeloRole, RoleLens } from './shared/neloRoleAccess';

interface LensStripProps {
  label: string;
  lenses: readonly RoleLens[];
  chosen: NeloRole;
  /** Also for the chosen one: pressing it may load again. */
  onChoose: (role: NeloRole) => void;
  /** A sign before each name. */
  signOf?: (role: NeloRole) => string;
  className?: string;
}

/** The duties through which a user can look at the day, one of them chosen. */
export const LensStrip = ({ label, lenses, chosen, onChoose, signOf, className }: LensStripProps) => (
  <ScrollStrip label={label} current={chosen} className={className}>
    {lenses.map(({ role, shortLabel }) => (
      <button
        key={role}
        type="button"
        aria-pressed={role === chosen}
        onClick={() => onChoose(role)}
        className={cx(
          'min-h-8 rounded-full border px-3 font-medium text-sm transition-colors pointer-coarse:min-h-10',
          role === chosen
            ? 'border-accent bg-accent text-white'
            : 'border-edge/70 bg-card hover:border-edge hover:bg-sunken',
        )}
      >
        {signOf && `${signOf(role)} `}
        {shortLabel}
      </button>
    ))}
  </ScrollStrip>
);
