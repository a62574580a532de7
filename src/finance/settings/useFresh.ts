import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';

/** An answer for a form. What the device has kept may be days old, and would be saved over newer settings. */
export function useFresh<T>(query: UseQueryResult<T>) {
  const [openedAt] = useState(Date.now);
  return { ...query, data: query.dataUpdatedAt >= openedAt ? query.data : undefined };
}
