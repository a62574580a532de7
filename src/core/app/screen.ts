import type { ComponentType } from 'react';
import { latePart } from '@/ui/latePart';

/** A screen, or a part of one, whose code is fetched on first use, and known by its name. */
export const screen = <Name extends string, Props>(
  fetchModule: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) => Object.assign(latePart(fetchModule, name), { screen: name });
