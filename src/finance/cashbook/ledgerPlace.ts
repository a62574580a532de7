import { create } from 'zustand';

/** The ledger of what was paid, or the requests that somebody has to decide on. */
export type LedgerView = 'BKU' | 'APPROVAL';

/** What the cash book shows. Others may open it on either view. */
export const useLedgerPlace = create<{ view: LedgerView; page: number }>()(() => ({ view: 'BKU', page: 1 }));

export const showLedger = (view: LedgerView) => useLedgerPlace.setState({ view, page: 1 });
export const showLedgerPage = (page: number) => useLedgerPlace.setState({ page });
