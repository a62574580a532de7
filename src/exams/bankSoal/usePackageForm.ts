import { useCallback, useEffect, useState } from 'react';
import { isSameValue } from '@/core/lib/changes';
import type { PackageDraft } from './bankSoalService';
import { emptyBankSoalContent, splitTitle } from './content';

interface Typed {
  title: string;
  content: unknown;
}

const keyOf = ({ id_sekolah, id_guru, id, game_type, folder_id }: PackageDraft) =>
  ['draft_soal', id_sekolah, id_guru, id ?? `${game_type}_${folder_id ?? ''}`].join('_');

function read(key: string): Typed | null {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

function write(key: string, typed: Typed | null): void {
  try {
    if (typed) localStorage.setItem(key, JSON.stringify(typed));
    else localStorage.removeItem(key);
  } catch {
    // Without storage the questions still hold until the page closes.
  }
}

/** Title and questions as they are typed. The device keeps them until they are saved or given up. */
export function usePackageForm(draft: PackageDraft) {
  const key = keyOf(draft);
  const stored: Typed = {
    title: splitTitle(draft.title).title,
    content: draft.content ?? emptyBankSoalContent(draft.game_type),
  };
  const [kept] = useState(() => read(key));
  const [isRestored, setRestored] = useState(kept !== null);
  const [typed, setTyped] = useState(kept ?? stored);
  const isUnsaved = !isSameValue(typed, stored);
  useEffect(() => write(key, isUnsaved ? typed : null), [key, typed, isUnsaved]);
  // Steady, so that a keystroke draws its own question only.
  const setContent = useCallback(
    (edit: (content: never) => unknown) =>
      setTyped(current => ({ ...current, content: edit(current.content as never) })),
    [],
  );

  return {
    ...typed,
    isRestored: isRestored && isUnsaved,
    setTitle: (title: string) => setTyped(current => ({ ...current, title })),
    setContent,
    discard: () => {
      setTyped(stored);
      setRestored(false);
    },
    /** After a save. */
    forget: () => write(key, null),
  };
}
