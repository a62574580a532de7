import { useCallback, useEffect, useState } from 'react';
import { isSameValue } from '@/core/lib/changes';
import type { PackageDraft } from './bankSoalService';
import { splitTitle } from './content';
import { mergeContent } from './merge';

interface Typed {
  title: string;
  content: unknown;
}

/** What the device keeps: the questions as typed, and those that they were made from. */
interface Kept extends Typed {
  from?: Typed;
}

const keyOf = ({ id_sekolah, id_guru, id, game_type, folder_id }: PackageDraft) =>
  ['draft_soal', id_sekolah, id_guru, id ?? `${game_type}_${folder_id ?? ''}`].join('_');

function read(key: string): Kept | null {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

function write(key: string, kept: Kept | null): void {
  try {
    if (kept) localStorage.setItem(key, JSON.stringify(kept));
    else localStorage.removeItem(key);
  } catch {
    // Without storage the questions still hold until the page closes.
  }
}

/** Title and questions as they are typed. The device keeps them until they are saved or given up. */
export function usePackageForm(draft: PackageDraft) {
  const key = keyOf(draft);
  const [stored] = useState<Typed>(() => ({
    title: splitTitle(draft.title).title,
    content: draft.content,
  }));
  const [kept] = useState(() => read(key));
  const [isRestored, setRestored] = useState(kept !== null);
  const [isOutdated, setOutdated] = useState(kept !== null && !isSameValue(kept.from, stored));
  const [typed, setTyped] = useState<Typed>(() =>
    kept && !isOutdated ? { title: kept.title, content: kept.content } : stored,
  );
  const isUnsaved = !isSameValue(typed, stored);
  useEffect(() => {
    if (!isOutdated) write(key, isUnsaved ? { ...typed, from: stored } : null);
  }, [key, typed, stored, isUnsaved, isOutdated]);
  // Steady, so that a keystroke draws its own question only.
  const setContent = useCallback(
    (edit: (content: never) => unknown) =>
      setTyped(current => ({ ...current, content: edit(current.content as never) })),
    [],
  );

  return {
    ...typed,
    isRestored: isRestored && isUnsaved,
    /** The package was saved elsewhere since the draft was begun: somebody says which of the two goes on. */
    isOutdated,
    setTitle: (title: string) => setTyped(current => ({ ...current, title })),
    setContent,
    /** Puts what the draft has changed into the questions as they are now. */
    joinDraft: () => {
      const { from = stored, title, content } = kept!;
      setTyped({
        title: mergeContent(from.title, title, stored.title).value as string,
        content: mergeContent(from.content, content, stored.content).value,
      });
      setOutdated(false);
    },
    discard: () => {
      setTyped(stored);
      setRestored(false);
      setOutdated(false);
    },
    /** After a save. */
    forget: () => write(key, null),
  };
}
