import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import { fetchMasterKopConfig, type MasterKopConfig } from '@/core/documents/masterKop';
import type { KkmMap } from '@/core/session/sessionRecord';
import {
  type BobotConfig,
  ERAPORT_BOBOT_STORAGE_KEY,
  normalizeBobotConfig,
} from '@/grades/shared/bobotUtils';
import { ERAPORT_TP_STORAGE_KEY, readDeviceCopy, writeDeviceCopy } from './deviceCopies';
import type { CustomTpConfig } from './rules/deskripsiRapor';
import { ERAPORT_PTS_STORAGE_KEY, normalizePtsConfig, type PtsConfig } from './rules/ptsConfig';
import { ERAPORT_TP_MODE_STORAGE_KEY, normalizeTpMode, type TpMode } from './shared/jenjangRaporUtils';

/** What a school's report cards are made with. */
export interface ReportSettings {
  kurikulum: Kurikulum;
  /** Null until the school has set its weights: nothing is printed before. */
  bobot: BobotConfig | null;
  kkm: KkmMap;
  tp: CustomTpConfig;
  tpMode: TpMode;
  pts: PtsConfig;
  kop: MasterKopConfig;
  /** Weights and format as the school has them: this device may hold changes that have not arrived there. */
  schoolBobot?: BobotConfig;
  schoolPts?: PtsConfig;
}

export type Kurikulum = 'MERDEKA' | 'K13';

const KEYS = ['bobot_nilai', 'kkm', 'tp_kurmer', 'tp_kurmer_mode', 'rapor_pts', 'kurikulum'] as const;
type Stored = Record<(typeof KEYS)[number], unknown>;

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

async function readStored(idSekolah: string): Promise<Partial<Stored>> {
  const columns = KEYS.map(key => `${key}:pengaturan_akademik->${key}`);
  const rows = rowsOf(await supabase.from('config').select(columns.join()).eq('id_sekolah', idSekolah));
  return (rows[0] as unknown as Stored | undefined) ?? {};
}

/** The school's own setting, kept on the device too; without one, what this device has of the school. */
function inForce<T>(key: string, idSekolah: string, stored: unknown, normalize: (value: unknown) => T) {
  if (stored === null || stored === undefined) {
    const copy = readDeviceCopy(key, idSekolah);
    return copy === undefined ? undefined : normalize(copy);
  }
  const value = normalize(stored);
  writeDeviceCopy(key, idSekolah, value);
  return value;
}

/** The settings as the dashboard and its dialogs work with them; what a dialog changes is put into the cached record. */
export const loadEraportConfig = (idSekolah: string) =>
  queryOptions({
    queryKey: ['eraport_kop_config', idSekolah],
    ...AROUND_THE_WORK,
    // Forms are filled from them, and papers made with them.
    staleTime: 0,
    queryFn: async (): Promise<ReportSettings> => {
      const [stored, kop] = await Promise.all([readStored(idSekolah), fetchMasterKopConfig(idSekolah)]);
      const objectOf = (value: unknown) => (isObject(value) ? value : undefined);
      const take = <T>(key: string, value: unknown, normalize: (value: unknown) => T) =>
        inForce(key, idSekolah, value, normalize);
      return {
        kurikulum: /13/.test(String(stored.kurikulum ?? '')) ? 'K13' : 'MERDEKA',
        bobot: take(ERAPORT_BOBOT_STORAGE_KEY, stored.bobot_nilai, normalizeBobotConfig) ?? null,
        kkm: (objectOf(stored.kkm) ?? {}) as KkmMap,
        tp: take(ERAPORT_TP_STORAGE_KEY, objectOf(stored.tp_kurmer), value => value as CustomTpConfig) ?? {},
        tpMode: take(ERAPORT_TP_MODE_STORAGE_KEY, stored.tp_kurmer_mode, normalizeTpMode) ?? 'fase',
        pts:
          take(ERAPORT_PTS_STORAGE_KEY, objectOf(stored.rapor_pts), normalizePtsConfig) ??
          normalizePtsConfig(null),
        kop,
        ...(isObject(stored.bobot_nilai) && { schoolBobot: normalizeBobotConfig(stored.bobot_nilai) }),
        ...(isObject(stored.rapor_pts) && { schoolPts: normalizePtsConfig(stored.rapor_pts) }),
      };
    },
  });
