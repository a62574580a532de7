import { create } from 'zustand';

/** What the cashier's tab shows: the counter, or the QRIS payments to check. Others may open it on either. */
export type CounterMode = 'loket' | 'qris';

export const useCounterMode = create<{ mode: CounterMode }>()(() => ({ mode: 'loket' }));

export const setCounterMode = (mode: CounterMode) => useCounterMode.setState({ mode });
