import { queryOptions } from '@tanstack/react-query';
import { getValidAccessToken } from '@/core/backend/authToken';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { isNetworkError } from '@/core/backend/filters';
import { callFunction } from '@/core/backend/functions';
import { READING } from '@/core/backend/paged';
import { queryClient, TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import { messageOf } from '@/core/lib/text';
import { isStaff, normalizeRoles, OWNER_ROLES } from '@/core/session/roles';
import { readSession } from '@/core/session/sessionRecord';
import type { GateAction, GateReply } from '../shared/permits';

type Answer = Database['public']['Functions']['baca_izin_gerbang']['Returns'][number];
/** The generated type knows no nulls in what a procedure answers. */
export type GatePermit = Pick<Answer, 'id' | 'id_sekolah' | 'status'> & {
  [Key in keyof Answer]: Answer[Key] | null;
};

const NOT_FOUND = 'Data izin siswa tidak ditemukan atau kode telah kedaluwarsa.';

export const loadGatePermit = (id: string) =>
  queryOptions({
    queryKey: ['izin_gerbang', id],
    // A guard's own phone keeps nothing about the children who have passed.
    ...TOO_LARGE_TO_KEEP,
    staleTime: 0,
    // Without a connection the guard is told so at once; a code of nobody is not asked for twice.
    networkMode: 'always',
    retry: (failures, { message }) => message !== NOT_FOUND && failures < 1,
    queryFn: async (): Promise<GatePermit> => {
      const { data, error } = await supabase.rpc('baca_izin_gerbang', { p_id: id }, READING);
      if (error && isNetworkError(error)) throw new Error(messageOf(new Error(error.message)));
      if (!data?.[0]) throw new Error(NOT_FOUND);
      return data[0];
    },
  });

async function isSchoolStaff(idSekolah: string): Promise<boolean> {
  const user = readSession();
  const roles = normalizeRoles(user?.role);
  const isOwner = OWNER_ROLES.some(role => roles.includes(role));
  if (!user || !isStaff(roles) || roles.includes('nonaktif') || (user.id_sekolah !== idSekolah && !isOwner))
    return false;
  return (await getValidAccessToken()) !== null;
}

/** Whether the gate will know whoever is signed in on this phone as staff; in the end the server decides. */
export const schoolStaff = (idSekolah: string) =>
  queryOptions({
    queryKey: ['izin_gerbang', 'petugas', idSekolah],
    ...TOO_LARGE_TO_KEEP,
    staleTime: 0,
    queryFn: () => isSchoolStaff(idSekolah),
  });

const pinKey = (idSekolah: string) => `TaviNelo_GatePin_${idSekolah}`;

/** The PIN that was right last, so that a guard types it once a shift. */
export function keptPin(idSekolah: string): string {
  try {
    return sessionStorage.getItem(pinKey(idSekolah)) ?? '';
  } catch {
    return '';
  }
}

function keepPin(idSekolah: string, pin: string): void {
  try {
    sessionStorage.setItem(pinKey(idSekolah), pin);
  } catch {
    // It has to be typed again.
  }
}

/** Records one step of a student through the gate. Resolves to its time; a refusal throws in words. */
export async function submitGateAction(permit: GatePermit, action: GateAction, pin: string): Promise<string> {
  const token = await getValidAccessToken();
  if (!token && !pin) {
    throw new Error(
      'Masukkan PIN Pos Satpam terlebih dahulu (atau login akun petugas) untuk memvalidasi gerbang.',
    );
  }
  const body = { id: permit.id, action, ...(pin && { pin }) };
  const reply = await callFunction<GateReply<GatePermit> & { error?: string }>('gate-pass-action', body, {
    anonymous: !token,
  });
  if (!reply.ok || !reply.data?.success) {
    if (reply.data?.error) throw new Error(reply.data.error);
    if (reply.status) throw new Error(`Validasi gerbang gagal (HTTP ${reply.status}).`);
    throw new Error(reply.error || 'Gagal memvalidasi izin gerbang.');
  }
  if (pin) keepPin(permit.id_sekolah, pin);
  const { data, time_wib } = reply.data;
  queryClient.setQueryData(loadGatePermit(permit.id).queryKey, { ...permit, ...data });
  return time_wib?.slice(0, 5) ?? '';
}
