/*
 * Serves the pages on which a payer opens a pending payment and decides its outcome. A payer
 * arrives by a link or QR code holding the reference, or types a code into the start page and is
 * redirected to the reference. The buttons there post a status, which the database function
 * tandai_pembayaran applies, and the browser is sent back to see the result. The state lives in
 * the database, so nothing is kept between requests.
 */
import { Hono } from 'hono';
import { html } from 'hono/html';
import QRCode from 'qrcode';
import { SERVICE } from '../../functions/caller.ts';
import type { Records } from '../../functions/frame.ts';

/** Where the stand-in for the gateways meets the payer. */
export const PAYMENT_PAGE = '/api/pembayaran';

/**
 * amount is text because the query casts it, and is made a number only for display. nama_siswa is
 * null for a connection test, which the page labels "Tes koneksi".
 */
interface Payment {
  reference: string;
  provider: string;
  nama_siswa: string | null;
  amount: string;
  status: string;
}

/**
 * A status without an entry here is shown as it is stored.
 */
const STATUS: Record<string, string> = {
  pending: 'Menunggu pembayaran',
  paid: 'Lunas',
  expired: 'Kedaluwarsa',
  failed: 'Gagal',
};

/**
 * Indonesian grouping puts points between thousands: 150000 becomes 150.000.
 */
const rupiah = new Intl.NumberFormat('id-ID');

/**
 * The html tag escapes plain strings and inserts the results of other html templates unchanged.
 * Content with markup must therefore be built with html too, or its tags would show as text.
 */
const frame = (content: unknown) => html`<!doctype html>
  <html lang="id">
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>Simulasi Pembayaran</title>
    <style>
      body { margin: 0; display: grid; place-items: center; min-height: 100vh; background: #eef2f6; color: #152033; font: 16px/1.5 system-ui, sans-serif; }
      main { box-sizing: border-box; width: min(26rem, 100%); padding: 1.5rem; background: #fff; border-radius: 14px; }
      h1 { margin: 0 0 .25rem; font-size: 1.25rem; }
      p { margin: 0 0 1rem; }
      strong { display: block; font-size: 1.75rem; }
      small { color: #55627a; overflow-wrap: anywhere; }
      input, button { box-sizing: border-box; width: 100%; min-height: 48px; margin-top: .5rem; padding: 0 1rem; border: 1px solid #9aa7ba; border-radius: 8px; background: #fff; color: inherit; font: inherit; }
      button { font-weight: 600; cursor: pointer; }
      button.main { border-color: #0e7490; background: #0e7490; color: #fff; }
    </style>
    <main>${content}</main>
  </html>`;

/**
 * Plays the payer's bank where no gateway is connected: whoever has the reference or the code says what becomes of the
 * payment. Belongs to the local backend alone.
 */
export function paymentPage(db: Records): Hono {
  const app = new Hono();
  // Accepts the reference, the virtual account number or the payment code. A payment has at most
  // some of these codes; a missing one is null in SQL and matches nothing. The result is undefined
  // when no payment fits.
  const find = async (code: string) => {
    const { rows } = await db.as(SERVICE, tx =>
      tx.query<Payment>(
        `select reference, provider, nama_siswa, amount::text, status from layanan.pembayaran_online
         where $1 in (reference, balasan ->> 'vaNumber', balasan ->> 'payCode')`,
        [code],
      ),
    );
    return rows[0];
  };

  app.get('/', async context => {
    // Spaces are removed, so a number typed in groups is still found. An empty code skips the
    // search and shows the form with its instruction rather than the "not found" text.
    const code = (context.req.query('kode') ?? '').replace(/\s/g, '');
    const payment = code ? await find(code) : undefined;
    if (payment) return context.redirect(`${PAYMENT_PAGE}/${payment.reference}`);
    return context.html(
      frame(html`<h1>Simulasi Pembayaran</h1>
        <p>${code ? 'Kode ini tidak ditemukan.' : 'Masukkan nomor virtual account atau kode pembayaran.'}</p>
        <form><input name="kode" value="${code}" aria-label="Kode pembayaran" inputmode="numeric" autofocus />
          <button class="main">Lanjut</button></form>`),
    );
  });

  // The qrCodeUrl of a QRIS payment leads here. The picture holds the full address of the
  // payment's page, with the origin of this very request, so it opens only where a scanning device
  // can reach that origin. The reference is not looked up; an unknown one shows up on the page
  // behind the code.
  app.get('/:reference/qr.svg', async context => {
    const { origin } = new URL(context.req.url);
    const code = await QRCode.toString(`${origin}${PAYMENT_PAGE}/${context.req.param('reference')}`, {
      type: 'svg',
    });
    return context.body(code, 200, { 'Content-Type': 'image/svg+xml' });
  });

  app.get('/:reference', async context => {
    const payment = await find(context.req.param('reference'));
    if (!payment) return context.html(frame(html`<h1>Pembayaran tidak ditemukan</h1>`), 404);
    const { reference, provider, nama_siswa, amount, status } = payment;
    // The buttons appear only while the payment is pending; for any other status the expression is
    // false, which the template leaves out. The form has no action, so it posts to the address of
    // the page itself.
    return context.html(
      frame(html`<h1>Simulasi Pembayaran</h1>
        <p><small>${provider} · ${reference}</small></p>
        <p>${nama_siswa ?? 'Tes koneksi'}<strong>Rp ${rupiah.format(Number(amount))}</strong></p>
        <p role="status">Status: <b>${STATUS[status] ?? status}</b></p>
        ${
          status === 'pending' &&
          html`<form method="post">
            <button class="main" name="status" value="paid">Bayar Sekarang</button>
            <button name="status" value="expired">Buat Kedaluwarsa</button>
            <button name="status" value="failed">Gagalkan</button>
          </form>`
        }`),
    );
  });

  app.post('/:reference', async context => {
    const reference = context.req.param('reference');
    const { status } = await context.req.parseBody();
    // A form field can also arrive as a file or be absent, hence the check for a string. An
    // unknown payment or a status outside these three changes nothing, and the redirect below then
    // shows the state as it was.
    if (
      (await find(reference)) &&
      typeof status === 'string' &&
      ['paid', 'expired', 'failed'].includes(status)
    )
      await db.as(SERVICE, tx => tx.query('select layanan.tandai_pembayaran($1, $2)', [reference, status]));
    // Status 303 makes the browser fetch the page with GET, so reloading it does not send the
    // choice again.
    return context.redirect(`${PAYMENT_PAGE}/${reference}`, 303);
  });
  return app;
}
