/*
 * Stores a school's settings for one payment gateway in two tables: the sealed keys in
 * `layanan.kredensial_pembayaran`, the switch and mode in `public.payment_config`. The input is
 * checked first, then both are written in one transaction under the service role. The keys must be
 * written before the settings, because `has_keys` is worked out from the stored row. Whether the
 * gateway may be active is judged last, on the merged result.
 */
import { GATEWAYS } from '../src/finance/payments/rules/gateways.ts';
import { SERVICE } from './caller.ts';
import { Refused, requireWriter, type ServerFunction } from './frame.ts';
import { textOf } from './input.ts';
import { sealKey } from './payment-keys.ts';

/**
 * The order is that of the columns server_key, client_key and merchant_code in the insert below,
 * which takes the keys by position as $3 to $5.
 */
const KEYS = ['serverKey', 'clientKey', 'merchantCode'] as const;

/**
 * Switches a school's gateway and takes its keys, which never leave the server again. What isn't sent stays as it is
 * stored.
 */
export const savePaymentConfig: ServerFunction = async call => {
  const { body } = call;
  const school = textOf(body.idSekolah);
  await requireWriter(call, school, 'keuangan');
  const provider = textOf(body.provider);
  // Null means "not sent" and lets `coalesce` in the SQL keep the stored value. Of `isActive`,
  // anything sent other than a real `true` switches the gateway off, the string "true" included.
  const mode = body.mode === undefined ? null : textOf(body.mode);
  const isActive = body.isActive === undefined ? null : body.isActive === true;
  if (!GATEWAYS.some(({ id }) => id === provider)) throw new Refused('Payment gateway tidak dikenal.');
  if (mode !== null && !['sandbox', 'production'].includes(mode))
    throw new Refused('Mode gateway tidak dikenal.');
  // An empty field counts as not sent, so a form that leaves a key blank keeps the stored one; a
  // key can't be erased this way.
  const keys = KEYS.map(name => (textOf(body[name]) ? sealKey(textOf(body[name])) : null));

  await call.db.as(SERVICE, async tx => {
    // The `where` keeps a school that sends no key at all from getting an empty row.
    await tx.query(
      `insert into layanan.kredensial_pembayaran as lama (id_sekolah, provider, server_key, client_key, merchant_code)
       select $1, $2, $3, $4, $5 where $3::text is not null or $4::text is not null or $5::text is not null
       on conflict (id_sekolah, provider) do update set server_key = coalesce(excluded.server_key, lama.server_key),
         client_key = coalesce(excluded.client_key, lama.client_key), merchant_code = coalesce(excluded.merchant_code, lama.merchant_code)`,
      [school, provider, ...keys],
    );
    // A gateway saved for the first time starts inactive and in sandbox unless told otherwise.
    // `has_keys` asks for the server key alone: a client key or merchant code doesn't suffice.
    const { rows } = await tx.query<{ is_active: boolean; has_keys: boolean }>(
      `insert into public.payment_config as lama (id_sekolah, provider, is_active, mode, has_keys)
       values ($1, $2, coalesce($3::boolean, false), coalesce($4, 'sandbox'), exists (select from layanan.kredensial_pembayaran
         where id_sekolah = $1 and provider = $2 and server_key is not null))
       on conflict (id_sekolah, provider) do update set is_active = coalesce($3, lama.is_active), mode = coalesce($4, lama.mode),
         has_keys = lama.has_keys or excluded.has_keys
       returning is_active, has_keys`,
      [school, provider, isActive, mode],
    );
    // Judged on the returned row, since switching on may rely on a key stored earlier, and a key
    // sent now may serve a gateway that is already on. Throwing inside the transaction keeps
    // neither write.
    if (rows[0]!.is_active && !rows[0]!.has_keys)
      throw new Refused('API Key / Server Key harus diisi untuk mengaktifkan gateway!');
  });
  return { success: true };
};
