import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { parseJsonOr } from '../shared/eraportUtils';
import { DEFAULT_EVALUASI_OPTS, evaluationChoices, withName } from './evaluationNames';
import { schoolEvaluationNames } from './queries';
import { isSameName } from './savedEvaluations';

function readNames(key: string): readonly string[] {
  try {
    const names = parseJsonOr<unknown>(localStorage.getItem(key), []);
    return Array.isArray(names) ? names.filter(name => typeof name === 'string') : [];
  } catch {
    return [];
  }
}

/** Names that the device keeps for one user. */
function useNames(key: string) {
  const [names, setNames] = useState(() => readNames(key));
  function keep(next: readonly string[]) {
    setNames(next);
    try {
      localStorage.setItem(key, JSON.stringify(next));
    } catch {
      // They hold until the page closes.
    }
  }
  return [names, keep] as const;
}

/** The evaluation names to offer: the school's, the teacher's own, and none that the teacher has put away. */
export function useEvaluationNames({ id_sekolah, username }: SessionUser) {
  // The usual names and the teacher's own are offered without them, and any other can be typed.
  const school = useQuery(schoolEvaluationNames(id_sekolah)).data ?? [];
  const [own, keepOwn] = useNames(`custom_eval_${username}`);
  const [hidden, keepHidden] = useNames(`hidden_eval_${username}`);
  const known = [...school, ...own, ...DEFAULT_EVALUASI_OPTS];
  return {
    offered: evaluationChoices(school, own, hidden),
    /** How a typed name is written where it is known: "tugas harian" is "Tugas Harian". */
    spelled: (name: string) =>
      known.includes(name.trim())
        ? name.trim()
        : (known.find(other => isSameName(other, name)) ?? name.trim()),
    hiddenCount: hidden.length,
    showHidden: () => keepHidden([]),
    addCustomEvaluation: (name: string) => keepOwn(withName(own, name)),
    hideEvaluation: (name: string) => keepHidden([...hidden, name]),
  };
}
