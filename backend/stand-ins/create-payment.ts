/*
 * Registers an online payment and returns what the payer needs to settle it. The school, gateway,
 * method, amount and bills are checked before the database is opened; the gateway's settings and
 * the student are checked inside the transaction. The answer is stored with the payment under the
 * school's idempotency key, then read back, so that a repeated request returns the first answer.
 * The payment page finds the payment by its reference or by the codes in that stored answer.
 */
import { randomBytes, randomInt } from 'node:crypto';
import { SERVICE } from '../../functions/caller.ts';
import { Refused, requireWriter, type ServerFunction } from '../../functions/frame.ts';
import { isRecord, textOf } from '../../functions/input.ts';
import { GATEWAYS, type MethodCategory } from '../../src/finance/payments/rules/gateways.ts';
import { PAYMENT_PAGE } from './payment-page.ts';

const MAX_AMOUNT = 1_000_000_000;
const MAX_ITEMS = 200;
/** The connection test of the settings page pays for nobody. */
const TEST = 'TEST';

/**
 * Returns text, not a number, so leading zeros survive and the code keeps its length.
 */
const digits = (count: number) => Array.from({ length: count }, () => randomInt(10)).join('');

/** What the payer gets, and for how many minutes it can be paid. */
const ANSWERS: Record<MethodCategory, [minutes: number, answer: (page: string) => object]> = {
  va: [24 * 60, () => ({ vaNumber: `8808${digits(12)}` })],
  qris: [30, page => ({ qrCodeUrl: `${page}/qr.svg` })],
  ewallet: [30, () => ({})],
  retail: [24 * 60, () => ({ payCode: digits(14) })],
};

/** The bills that the amount pays, as they are posted once the money has come. */
function readItems(items: unknown, amount: number): object[] {
  // The type check must come first, as the steps below read fields from every item.
  if (!Array.isArray(items) || items.length === 0 || items.length > MAX_ITEMS || !items.every(isRecord))
    throw new Refused('Rincian pembayaran tidak lengkap.');
  // Copies only the known fields, so nothing else from the request is stored. A kind other than
  // "spp" becomes "other", and a missing amount becomes NaN, which the integer check below
  // refuses.
  const read = items.map(item => ({
    name: textOf(item.name, 300),
    amount: Number(item.amount),
    kind: item.kind === 'spp' ? 'spp' : 'other',
    key: textOf(item.key, 300),
    year: textOf(item.year, 20),
  }));
  // Both key and name are compared, ignoring case and outer spaces, so a withdrawal cannot pass
  // under either one.
  if (read.some(item => [item.key, item.name].some(text => /^\s*tarik tabungan\s*$/i.test(text))))
    throw new Refused('Penarikan tabungan tidak bisa dibayar online.');
  if (read.some(item => !Number.isInteger(item.amount) || item.amount <= 0))
    throw new Refused('Nominal setiap tagihan harus lebih dari Rp 0.');
  // Bills of 150,000 and 50,000 need an amount of exactly 200,000. Since each bill is above zero
  // by now, none can offset another.
  if (read.reduce((sum, item) => sum + item.amount, 0) !== amount)
    throw new Refused('Rincian tagihan tidak sama dengan jumlah yang dibayar.');
  return read;
}

/**
 * Asks a gateway to collect an amount. This one stands in for the gateways: the payment waits in the database, and the
 * page behind `paymentUrl` plays the payer's bank.
 */
export const createPayment: ServerFunction = async call => {
  const { body } = call;
  const school = textOf(body.idSekolah);
  await requireWriter(call, school, 'kasir');
  // The method is looked up within the chosen gateway, so a code that only another gateway
  // supports is refused.
  const gateway = GATEWAYS.find(({ id }) => id === body.provider);
  const method = gateway?.supportedMethods.find(({ code }) => code === body.paymentMethod);
  if (!gateway || !method) throw new Refused('Metode pembayaran tidak dikenal.');
  // Text that is no number becomes NaN and an empty one 0; both are refused, as are fractions.
  const amount = Number(body.amount);
  if (!Number.isInteger(amount) || amount <= 0 || amount > MAX_AMOUNT)
    throw new Refused('Total nominal harus lebih dari 0!');
  const items = readItems(body.items, amount);
  // Without a key a repeated request could not be recognised and would open a second payment.
  const key = textOf(body.idempotencyKey, 200);
  if (!key) throw new Refused('Kunci pembayaran tidak dikirim.');
  const nis = textOf(body.nis);

  return call.db.as(SERVICE, async tx => {
    // The left join keeps the gateway's row even if the student is unknown. No row therefore means
    // that no key is stored, and a null name that there is no such student.
    const { rows: found } = await tx.query<{ aktif: boolean; nama: string | null; kelas: string | null }>(
      `select is_active as aktif, siswa.nama, siswa.kelas from public.payment_config
       left join public.siswa on siswa.id_sekolah = $1 and nis = $3
       where payment_config.id_sekolah = $1 and provider = $2 and has_keys`,
      [school, gateway.id, nis],
    );
    // The connection test still needs a stored key, but may run before the gateway is switched on
    // and without a student.
    const isTest = nis === TEST;
    if (!found[0]) throw new Refused(`Key ${gateway.name} belum tersimpan.`);
    if (!isTest && !found[0].aktif) throw new Refused(`Payment gateway ${gateway.name} belum diaktifkan.`);
    if (!isTest && found[0].nama === null) throw new Refused('Siswa tidak ditemukan.');

    // Ten random bytes give 20 hexadecimal digits after the prefix. The payment page opens a
    // payment by this reference, so it must be hard to guess.
    const reference = `PAY-${randomBytes(10).toString('hex').toUpperCase()}`;
    const page = `${PAYMENT_PAGE}/${reference}`;
    const [minutes, answer] = ANSWERS[method.category];
    // A QRIS payment lasts 30 minutes, which is 1,800,000 milliseconds; a virtual account lasts
    // 1,440 minutes.
    const expiresAt = new Date(Date.now() + minutes * 60_000).toISOString();
    // Stored whole as balasan. The payment page searches its vaNumber and payCode, and the
    // comparison below reads its paymentMethod, so these names must stay the same in all three
    // places.
    const data = {
      reference,
      paymentMethod: method.code,
      ...answer(page),
      paymentUrl: page,
      amount,
      expiresAt,
    };
    // If the key is already taken, nothing is written and the reference and codes made above are
    // dropped.
    await tx.query(
      `insert into layanan.pembayaran_online
         (reference, id_sekolah, provider, idempotency_key, nis, nama_siswa, kelas, items, amount, balasan, expires_at)
       values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11) on conflict (id_sekolah, idempotency_key) do nothing`,
      [
        reference,
        school,
        gateway.id,
        key,
        nis,
        found[0].nama,
        found[0].kelas,
        items,
        amount,
        data,
        expiresAt,
      ],
    );
    // A request that comes again, after an answer that got lost, gets the first payment. Another one would take its money
    // for bills that nobody has asked to pay.
    const { rows } = await tx.query<{ balasan: object; sama: boolean }>(
      `select balasan, (provider, nis, amount, items, balasan ->> 'paymentMethod') = ($3, $4, $5::bigint, $6::jsonb, $7) as sama
       from layanan.pembayaran_online where id_sekolah = $1 and idempotency_key = $2`,
      [school, key, gateway.id, nis, amount, items, method.code],
    );
    // The same key with another gateway, student, amount, method or list of bills is refused: a
    // key first used for 40,000 cannot return that payment to a request for 50,000.
    if (!rows[0]!.sama)
      throw new Refused(
        'Kunci ini milik pembayaran lain. Kembali ke keranjang, lalu pilih metode sekali lagi.',
      );
    return { success: true, data: rows[0]!.balasan };
  });
};
