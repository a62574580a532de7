import { useState } from 'react';
import { currentNis } from '@/core/lib/studentNumbers';
import { parseJsonOr } from '../shared/eraportUtils';
import type { GradeScope } from './queries';
import type { Scores } from './scores';

export interface Draft {
  scores: Scores;
  /** Left from an earlier visit. */
  isRestored: boolean;
}

const EMPTY: Draft = { scores: {}, isRestored: false };

/** Null where nothing can be written yet. */
export function draftKey(scope: GradeScope, jenis: string): string | null {
  const { id_sekolah, kelas, mapel, tahun_ajaran, semester } = scope;
  const name = jenis.trim();
  return id_sekolah && kelas && mapel && name
    ? `draft_nilai_${id_sekolah}_${kelas}_${mapel}_${name}_${tahun_ajaran}_${semester}`
    : null;
}

function readDraft(key: string): Draft {
  try {
    const scores = parseJsonOr<Scores>(localStorage.getItem(key), {});
    return Object.keys(scores).length > 0 ? { scores, isRestored: true } : EMPTY;
  } catch {
    return EMPTY;
  }
}

function writeDraft(key: string, scores: Scores): void {
  const filled = Object.entries(scores).filter(([, text]) => text);
  try {
    if (filled.length > 0) localStorage.setItem(key, JSON.stringify(Object.fromEntries(filled)));
    else localStorage.removeItem(key);
  } catch {
    // Without storage the scores still hold until the page closes.
  }
}

/**
 * Unsaved scores, each under the evaluation that they were typed for; the device keeps them at every change. A student may
 * get another number before his is saved.
 */
export function useDrafts(idSekolah: string) {
  const [held, setHeld] = useState<Readonly<Record<string, Draft>>>({});
  function follow({ scores, isRestored }: Draft): Draft {
    const present = Object.entries(scores).map(([nis, text]) => [currentNis(idSekolah, nis), text]);
    return { scores: Object.fromEntries(present), isRestored };
  }

  function put(key: string | null, scores: Scores, isRestored = false) {
    if (!key) return;
    writeDraft(key, scores);
    setHeld(all => ({ ...all, [key]: { scores, isRestored } }));
  }

  /** Forgets what was saved; a score that was written again meanwhile stays to be saved. */
  function settle(key: string | null, saved: Scores) {
    if (!key) return;
    setHeld(all => {
      const { scores, isRestored } = follow(all[key] ?? readDraft(key));
      const left = Object.fromEntries(Object.entries(scores).filter(([nis, text]) => text !== saved[nis]));
      writeDraft(key, left);
      return { ...all, [key]: { scores: left, isRestored } };
    });
  }

  /**
   * While it is being sent the device has it in its queue. A draft beside that would show old scores to whoever opens the page
   * after it was closed meanwhile, and undo what others have corrected.
   */
  async function whileSending(key: string | null, send: () => Promise<boolean>): Promise<boolean> {
    if (!key) return send();
    const draft = follow(held[key] ?? readDraft(key));
    setHeld(all => ({ ...all, [key]: draft }));
    writeDraft(key, {});
    const isSafe = await send();
    if (!isSafe) writeDraft(key, draft.scores);
    return isSafe;
  }

  return {
    whileSending,
    get: (key: string | null): Draft => (key ? follow(held[key] ?? readDraft(key)) : EMPTY),
    put,
    settle,
    drop: (key: string | null) => put(key, {}),
  };
}
