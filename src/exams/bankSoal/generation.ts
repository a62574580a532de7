/*
 * Builds prompts from the settings, sends them to a backend function with the school and user of
 * the session, and returns the parsed reply. A missing school, a failed call, an empty reply and a
 * reply that is not JSON each throw an error.
 */
import { callFunction } from '@/core/backend/functions';
import { readSession } from '@/core/session/sessionRecord';
import { buildBankSoalPrompt, type GeneratorSettings, parseAiJsonReply } from './prompts';

/** Lets the assistant write questions. Fails with a message for the user. */
export async function generateBankSoalWithAi(settings: GeneratorSettings): Promise<unknown> {
  const session = readSession();
  // Trimmed, so that an id of blanks counts as missing and stops before the call.
  const idSekolah = session?.id_sekolah?.trim();
  if (!idSekolah) throw new Error('Sesi sekolah tidak ditemukan. Silakan login ulang.');
  const { systemPrompt, userPrompt } = buildBankSoalPrompt(settings);
  const { ok, data, error } = await callFunction<{ success?: boolean; reply?: string }>('chat-nelo', {
    mode: 'bank_soal_generate',
    systemPrompt,
    message: userPrompt,
    idSekolah,
    userUsername: session?.username ?? '',
    userRole: session?.role || 'guru',
  });
  if (!ok) throw new Error(error || 'Layanan AI server sedang sibuk. Coba lagi.');
  if (!data?.success || !data.reply) throw new Error('Respons AI kosong. Silakan coba lagi.');
  try {
    return parseAiJsonReply(data.reply);
  } catch {
    throw new Error('Format JSON dari AI tidak valid. Silakan coba generate ulang.');
  }
}
