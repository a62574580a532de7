import { Badge } from '@/ui/Badge';
import { shortDay } from './moments';

/** Marks a payment whose money went back; it stays in the books. */
export const GivenBack = ({ dikembalikan }: { dikembalikan?: string | null }) =>
  dikembalikan && <Badge tone="attention">Dikembalikan {shortDay(dikembalikan)}</Badge>;
