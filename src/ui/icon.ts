import type { ComponentType } from 'react';

/** An icon component, such as those of lucide-react; pieces of the kit size it themselves. */
export type Icon = ComponentType<{ className?: string; strokeWidth?: number | string }>;
