/*
 * Carries out one of four actions named in the request: adding or removing a push token of the
 * caller's account, saving a school's QRIS settings, or deciding a parent's invoice. The entry
 * function only picks the handler. Each handler checks the caller's rights first and then works in
 * the database as SERVICE, so the check has to stay ahead of the queries. Input that breaks a rule
 * ends in Refused.
 */
import { parseQrisPayload } from '../src/finance/payments/rules/qris.ts';
import { SERVICE } from './caller.ts';
import { type FunctionCall, Refused, requireAccount, requireWriter, type ServerFunction } from './frame.ts';
import { entryOf, textOf } from './input.ts';
import { tellParents } from './outbox.ts';

const MAX_DEVICES = 10;

/**
 * The account comes from the session, not from the body, so callers change only their own tokens.
 */
async function changePushTokens(call: FunctionCall, add: boolean) {
  const { username, id_sekolah } = requireAccount(call);
  await requireWriter(call, id_sekolah, 'staf', 'siswa', 'ortu');
  const token = textOf(call.body.token, 1000).trim();
  // The tokens are stored as one text with commas between them, so a comma inside a token would
  // split it in two.
  if (!token || token.length > 512 || /[\s,]/.test(token)) throw new Refused('Token notifikasi tidak valid.');
  await call.db.as(SERVICE, async tx => {
    // The lock makes two devices that register at once take turns; otherwise the later write would
    // drop the other's token.
    const { rows } = await tx.query<{ fcm_token: string | null }>(
      'select fcm_token from public.akun where username = $1 for update',
      [username],
    );
    const others = (rows[0]?.fcm_token ?? '')
      .split(',')
      .map(each => each.trim())
      .filter(each => each && each !== token);
    // A token sent again moves to the end. With ten others stored, an eleventh pushes out the
    // first, the one added longest ago.
    const kept = add ? [...others, token].slice(-MAX_DEVICES) : others;
    await tx.query('update public.akun set fcm_token = $2 where username = $1', [
      username,
      kept.join(',') || null,
    ]);
  });
  return { success: true };
}

/**
 * In minutes: 30 days are 43,200.
 */
const LONGEST_EXPIRY = 30 * 24 * 60;

interface QrisConfig {
  is_active: boolean;
  static_payload: string | null;
  use_unique_code: boolean;
  expiry_minutes: number;
}

/** Changes what is sent; the rest stays as somebody else may just have stored it. */
async function saveConfig(call: FunctionCall) {
  const { body } = call;
  const school = textOf(body.idSekolah);
  await requireWriter(call, school, 'keuangan');
  await call.db.as(SERVICE, async tx => {
    // Makes sure there is a row to lock and read below; an existing one stays untouched.
    await tx.query(
      'insert into public.qris_mandiri_settings (id_sekolah) values ($1) on conflict do nothing',
      [school],
    );
    const { rows } = await tx.query<QrisConfig>(
      'select * from public.qris_mandiri_settings where id_sekolah = $1 for update',
      [school],
    );
    const stored = rows[0]!;
    const isActive = body.isActive === undefined ? stored.is_active : body.isActive === true;
    const payload =
      body.staticPayload === undefined ? (stored.static_payload ?? '') : textOf(body.staticPayload).trim();
    // Text such as "60" is converted. Anything that isn't a number becomes NaN and fails the
    // integer check below.
    const minutes = body.expiryMinutes === undefined ? stored.expiry_minutes : Number(body.expiryMinutes);
    // Only an explicit `false` turns this off, whereas `isActive` needs an explicit `true` to turn
    // on.
    const isUnique = body.useUniqueCode === undefined ? stored.use_unique_code : body.useUniqueCode !== false;
    if (!Number.isInteger(minutes) || minutes < 1 || minutes > LONGEST_EXPIRY)
      throw new Refused('Batas waktu bayar tidak valid.');
    // The payload may also be the stored one, so switching on without sending a code still checks
    // what parents would get.
    if (isActive) {
      // Parents would pay by a code that leads nowhere.
      try {
        parseQrisPayload(payload);
      } catch (error) {
        throw new Refused((error as Error).message);
      }
    }
    await tx.query(
      `update public.qris_mandiri_settings
       set is_active = $2, static_payload = $3, use_unique_code = $4, expiry_minutes = $5 where id_sekolah = $1`,
      [school, isActive, payload, isUnique, minutes],
    );
  });
  return { success: true };
}

/** Settles a parent's payment, or sends it back with a reason. Signed with the account's name, not the one sent. */
async function verifyInvoice(call: FunctionCall) {
  const { body } = call;
  const school = textOf(body.idSekolah);
  const { username } = await requireWriter(call, school, 'kasir');
  const { decision } = body;
  if (decision !== 'approve' && decision !== 'reject') throw new Refused('Keputusan tidak dikenal.');
  const isApproved = decision === 'approve';
  const reason = isApproved ? null : textOf(body.catatanBendahara, 500).trim();
  return call.db.as(SERVICE, async tx => {
    // The signature is the account's `nama`, or its username when that is empty or null.
    const { rows } = await tx.query<{ reference: string; nis: string; paid_at: Date }>(
      `select reference, nis, paid_at from layanan.putuskan_invoice($1, $2, $3, $4,
         (select coalesce(nullif(nama, ''), username) from public.akun where username = $5))`,
      [school, textOf(body.invoiceId), isApproved, reason, username],
    );
    const { reference, nis, paid_at } = rows[0]!;
    if (isApproved) {
      // Finds what this approval put into the savings by its time, which equals the invoice's
      // `paid_at`, so earlier surpluses don't count. Without any the sum is 0.
      const saved = await tx.query<{ nominal: number }>(
        `select coalesce(sum(nominal), 0)::int as nominal from public.log_tabungan
         where id_sekolah = $1 and nis = $2 and created_at = $3 and keterangan like 'Kelebihan %'`,
        [school, nis, paid_at],
      );
      return { success: true, tabungan: saved.rows[0]!.nominal };
    }
    const about = { tabel: 'qris_mandiri_invoices', reference };
    await tellParents(tx, school, [nis], about, { fungsi: 'qris-mandiri' });
    return { success: true };
  });
}

const ACTIONS: Record<string, ServerFunction> = {
  sync_push_token: call => changePushTokens(call, true),
  remove_push_token: call => changePushTokens(call, false),
  save_config: saveConfig,
  verify_invoice: verifyInvoice,
};

/**
 * Checks no rights itself, so an action added to ACTIONS needs a handler that does.
 */
export const qrisMandiri: ServerFunction = async call => {
  const act = entryOf(ACTIONS, textOf(call.body.action));
  if (!act) throw new Refused('Aksi tidak dikenal.');
  return act(call);
};
