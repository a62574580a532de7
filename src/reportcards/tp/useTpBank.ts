/*
 * Stores the learning objectives of one school and the mode they are sorted by, then hands each
 * new value to the owner through a callback. The owner holds both values; the hook keeps only the
 * saving flag, which both saves share. Objectives reach the owner after the storing call returns,
 * a new mode before it.
 */
import { useState } from 'react';
import { ERAPORT_TP_STORAGE_KEY, writeDeviceCopy } from '../deviceCopies';
import type { CustomTpConfig } from '../rules/deskripsiRapor';
import { storeForSchool, tellSaved } from '../settingWrites';
import { ERAPORT_TP_MODE_STORAGE_KEY, type TpMode } from '../shared/jenjangRaporUtils';
import type { TpEntry } from './tpBank';

/** What changes in the school's objectives: null takes an entry away. */
type TpChanges = Record<string, TpEntry | null>;

interface TpBankOwner {
  idSekolah: string;
  bank: CustomTpConfig;
  mode: TpMode;
  onSave: (bank: CustomTpConfig) => void;
  onModeChange: (mode: TpMode) => void;
}

/** Stores the school's objectives, and how they are sorted. */
export function useTpBank({ idSekolah, bank, mode, onSave, onModeChange }: TpBankOwner) {
  const [isSaving, setSaving] = useState(false);

  async function saveTpEntries(changes: TpChanges, title: string, savedText: string) {
    setSaving(true);
    const stored = await storeForSchool(idSekolah, { tp_kurmer: changes }, ['tp_kurmer']);
    // Used when no tp_kurmer comes back: the changes are laid over the bank and null entries fall
    // out, so {a, b} with {a: null, c} leaves {b, c}.
    const kept = Object.entries({ ...bank, ...changes }).filter(([, entry]) => entry);
    const next = (stored?.tp_kurmer ?? Object.fromEntries(kept)) as CustomTpConfig;
    writeDeviceCopy(ERAPORT_TP_STORAGE_KEY, idSekolah, next);
    onSave(next);
    setSaving(false);
    if (stored) tellSaved(title, savedText, 1800);
  }

  async function saveTpMode(next: TpMode) {
    // The same mode, or a save still running, ends the call before the owner or the device copy is
    // touched.
    if (next === mode || isSaving) return;
    onModeChange(next);
    writeDeviceCopy(ERAPORT_TP_MODE_STORAGE_KEY, idSekolah, next);
    setSaving(true);
    await storeForSchool(idSekolah, { tp_kurmer_mode: next });
    setSaving(false);
  }

  return { isSaving, saveTpEntries, saveTpMode };
}
