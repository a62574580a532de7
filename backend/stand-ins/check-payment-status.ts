import { SERVICE } from '../../functions/caller.ts';
import { Refused, requireGroup, type ServerFunction } from '../../functions/frame.ts';
import { textOf } from '../../functions/input.ts';

/** What has become of a payment. Its time is over when the server says so, not when a screen has counted to zero. */
export const checkPaymentStatus: ServerFunction = async call => {
  const { body } = call;
  const school = textOf(body.idSekolah);
  const reference = textOf(body.reference, 200);
  await requireGroup(call, school, 'kasir');
  return call.db.as(SERVICE, async tx => {
    const { rows } = await tx.query<{ status: string; lewat: boolean }>(
      `select status, status = 'pending' and expires_at <= now() as lewat from layanan.pembayaran_online
       where reference = $1 and id_sekolah = $2 and provider = $3`,
      [reference, school, textOf(body.provider)],
    );
    const payment = rows[0];
    if (!payment) throw new Refused('Pembayaran tidak ditemukan.');
    if (!payment.lewat) return { success: true, data: { status: payment.status } };
    // The money may arrive at this very moment, and then counts.
    const { rows: marked } = await tx.query<{ status: string }>(
      "select layanan.tandai_pembayaran($1, 'expired') as status",
      [reference],
    );
    return { success: true, data: marked[0] };
  });
};
