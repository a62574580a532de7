/*
 * Keeps the school's branding in state and hands it to components through a context. It starts
 * from the copy in localStorage, then takes the row of the session's school, and later the updates
 * that arrive over realtime. Both go through `takeWhiteLabel`, which resolves the raw value, sets
 * the state and overwrites the device copy. A change of state is then written to the document.
 */
import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { listenToChanges } from '../backend/realtime';
import { fetchSchoolBoot, patchSchoolBootCache } from '../session/schoolBoot';
import { readSession, SESSION_KEYS } from '../session/sessionRecord';
import {
  applyBrandingToDocument,
  type BrandingConfig,
  DEFAULT_BRANDING,
  type ResolvedBranding,
  resolveBrandingConfig,
} from './brandingConfig';

interface BrandingValue extends BrandingConfig {
  isCustomBranded: boolean;
  isLoading: boolean;
  idSekolah: string | null;
  /** Reads the school row afresh. */
  refreshBranding(): Promise<void>;
}

export const BrandingContext = createContext<BrandingValue>({
  ...DEFAULT_BRANDING,
  isCustomBranded: false,
  isLoading: false,
  idSekolah: null,
  refreshBranding: async () => undefined,
});

export const useBranding = (): BrandingValue => useContext(BrandingContext);

/** The branding last seen on this device: before anybody signs in, and until the school's row has been read. */
function readDeviceCopy(): ResolvedBranding {
  let copy: Partial<ResolvedBranding> | null = null;
  try {
    copy = JSON.parse(localStorage.getItem(SESSION_KEYS.branding) ?? 'null');
  } catch {
    // An unreadable copy counts as none.
  }
  // The defaults lie underneath, so a copy that lacks a field still gives a whole config.
  return { config: { ...DEFAULT_BRANDING, ...copy?.config }, isCustom: Boolean(copy?.isCustom) };
}

export function storeDeviceCopy(branding: ResolvedBranding): void {
  localStorage.setItem(SESSION_KEYS.branding, JSON.stringify(branding));
}

export function BrandingProvider({ children }: { children: ReactNode }) {
  const [branding, setBranding] = useState(readDeviceCopy);
  const [isLoading, setLoading] = useState(false);
  const [idSekolah, setSchool] = useState<string | null>(null);

  // Its identity stays the same between renders, and so does that of `loadBranding`. Otherwise the
  // effects below would load and subscribe again.
  const takeWhiteLabel = useCallback((whiteLabel: unknown) => {
    const resolved = resolveBrandingConfig(whiteLabel);
    setBranding(resolved);
    storeDeviceCopy(resolved);
  }, []);

  const loadBranding = useCallback(
    async (force: boolean) => {
      const record = readSession();
      setSchool(record?.id_sekolah ?? null);
      // Without a school the branding stays as it is, so whoever isn't signed in keeps seeing the
      // device's copy.
      if (!record?.id_sekolah) return;
      setLoading(true);
      try {
        const school = await fetchSchoolBoot(record.id_sekolah, force);
        if (school) takeWhiteLabel(school.white_label);
      } catch (error) {
        console.error('Failed to fetch branding:', error);
      } finally {
        setLoading(false);
      }
    },
    [takeWhiteLabel],
  );

  useEffect(() => applyBrandingToDocument(branding.config), [branding]);

  useEffect(() => {
    void loadBranding(false);
    // Browsers send this event to other tabs than the one that wrote, so a session changed there
    // is followed here.
    const onStorage = (event: StorageEvent) => {
      if (event.key === SESSION_KEYS.user) void loadBranding(false);
    };
    window.addEventListener('storage', onStorage);
    return () => window.removeEventListener('storage', onStorage);
  }, [loadBranding]);

  useEffect(() => {
    const school = readSession()?.id_sekolah;
    if (!school) return;
    return listenToChanges(
      'branding_realtime_',
      school,
      [{ table: 'sekolah', event: 'UPDATE' }],
      changes => {
        // Of several changes in one batch only the last one counts.
        const stored = changes.at(-1)!.new;
        // A row without this column must not reach `takeWhiteLabel`: undefined would resolve to
        // the defaults and overwrite the device copy.
        if (!('white_label' in stored)) return;
        patchSchoolBootCache(school, { white_label: stored.white_label as never });
        takeWhiteLabel(stored.white_label);
      },
      isAgain => void (isAgain && loadBranding(true)),
    );
  }, [takeWhiteLabel, loadBranding]);

  const value = useMemo(
    () => ({
      ...branding.config,
      isCustomBranded: branding.isCustom,
      isLoading,
      idSekolah,
      refreshBranding: () => loadBranding(true),
    }),
    [branding, isLoading, idSekolah, loadBranding],
  );
  return <BrandingContext value={value}>{children}</BrandingContext>;
}
