import { Badge } from '@/ui/Badge';
import { conditionTone, showWord } from '../assets/assets';

/** The state of an asset as a whole. */
export function ConditionBadge({ kondisi }: { kondisi: string | null }) {
  return (
    <Badge tone={conditionTone(kondisi)} className="uppercase">
      {showWord(kondisi) || '-'}
    </Badge>
  );
}
