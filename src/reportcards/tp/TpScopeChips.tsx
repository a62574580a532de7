/*
 * Draws one strip of chips for either the grades or the phases in offered, whichever place.mode
 * selects. It holds no state: the chip equal to the current place shows as pressed, and choosing
 * one reports its value through onTingkat or onFase for the parent to apply.
 */
import type { ReactNode } from 'react';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { ToggleChip } from '@/ui/ToggleChip';
import { type Fase, tingkatName } from '../shared/jenjangRaporUtils';
import type { TpPlace, TpScopes } from './tpScope';

interface TpScopeChipsProps {
  place: TpPlace;
  /**
   * Only the list for the active mode is read; if it is empty, just the label and children remain.
   */
  offered: TpScopes;
  onTingkat: (tingkat: number) => void;
  onFase: (fase: Fase) => void;
  /** Stands behind the chips. */
  children: ReactNode;
}

/** For which grade or phase objectives are written. */
export function TpScopeChips({ place, offered, onTingkat, onFase, children }: TpScopeChipsProps) {
  const { mode, tingkat, fase } = place;
  return (
    <ScrollStrip
      label={mode === 'tingkat' ? 'Tingkat' : 'Fase'}
      className="items-center max-sm:w-[calc(100%+2rem)]"
    >
      <span className="text-muted text-sm">{mode === 'tingkat' ? 'Tingkat:' : 'Fase:'}</span>
      {mode === 'tingkat'
        ? offered.tingkats.map(grade => (
            <ToggleChip key={grade} pressed={grade === tingkat} onChange={() => onTingkat(grade)}>
              {tingkatName(grade)}
            </ToggleChip>
          ))
        : offered.fases.map(phase => (
            <ToggleChip key={phase} pressed={phase === fase} onChange={() => onFase(phase)}>
              Fase {phase}
            </ToggleChip>
          ))}
      {children}
    </ScrollStrip>
  );
}
