/*
 * Plays the assistant's part of the app in a browser, signed in as one school account after
 * another, and checks its answers against the school's own records. A test signs in, opens the
 * chat or the briefing, asks or presses, and then compares the page with figures read from the
 * database or through a client of the same account. The first two tests and the briefing write to
 * the outside world, so WhatsApp addresses, printing or the outgoing queue are watched there.
 * Locators are looked up anew at each use, which lets one constant follow a conversation as it
 * grows.
 */
import type { Locator } from '@playwright/test';
import { todayWib } from '../src/core/lib/dates.ts';
import type { Client } from './harness.ts';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

const ANSWER = { name: 'Jawaban Nelo' };
/** The card on the home screen, once it knows the day. */
const DIGEST = { name: /^Nelo AI (?!.*(sedang menganalisis|siap merangkum))/ };

test('a homeroom teacher turns answers about the own class into an alert, a message and a letter', async ({
  page,
  school,
  signIn,
}) => {
  await page.setViewportSize(PHONE);
  await page.addInitScript(() => {
    window.print = () => {
      document.title = `Tercetak: ${document.querySelectorAll('[data-sheet]').length}`;
    };
  });
  await signIn('walikelas');
  await page.getByTitle('Tanya Nelo AI').click();
  const chat = page.getByRole('dialog', { name: 'Nelo' });
  await expect(chat).toContainText('Halo, Pak Bayu!');
  // Resolved again at each use: after another question this is the newest answer, not the one that
  // was last when the line ran.
  const answer = chat.getByRole('article', ANSWER).last();

  const ask = async (question: string) => {
    await chat.getByLabel('Pertanyaan', { exact: true }).fill(question);
    await chat.getByRole('button', { name: 'Kirim Pesan' }).click();
  };
  /** The parent's number as the register has it, of a student of the own class. */
  const parentOf = async (card: string) => {
    // Empty strings count as missing, so the number comes from the first filled column of the
    // three. A card may contain a short name inside a longer one: with "Adi" and "Adi Putra" in
    // the class, both match the second one's card, and the longest wins.
    const { rows } = await school.db.pg.query<{ telp: string }>(
      `select coalesce(nullif(no_telp, ''), nullif(wa_ortu, ''), no_hp) as telp from siswa
       where kelas = 'XI-IPA-1' and strpos($1, nama) > 0 order by length(nama) desc limit 1`,
      [card],
    );
    // Brings the number to the form used in the address: "0812-3456" loses its dash, then its
    // leading 0 becomes 62, giving "628123456". A number that already begins with +62 merely loses
    // the plus sign.
    return rows[0]!.telp.replace(/\D/g, '').replace(/^0/, '62');
  };

  await ask('Siapa yang perlu perhatian?');
  const alarm = answer.getByRole('region', { name: 'Radar Siswa Butuh Pendampingan' }).first();
  await expect(alarm).toContainText('Faktor Risiko');
  // The message opens in a popup, which is a page of its own, so the route sits on the context;
  // one on this page would not reach it. The empty body keeps the test off the network.
  await page.context().route(/whatsapp|wa\.me/, route => route.fulfill({ body: '' }));
  // Presses a card's button, checks that the popup is addressed to the parent of the student named
  // on the card, and hands back the message for the caller to judge.
  const sentBy = async (card: Locator, name: string) => {
    // The wait begins before the click; a popup that opened at once would otherwise be missed.
    const opened = page.waitForEvent('popup');
    await card.getByRole('button', { name }).click();
    // A popup may start out blank, so its address is read after the text has arrived in it.
    await (await opened).waitForURL(/text=/);
    const { pathname, searchParams } = new URL((await opened).url());
    expect(pathname).toBe(`/${await parentOf(await card.innerText())}`);
    return searchParams.get('text')!;
  };
  expect(await sentBy(alarm, 'Hubungi Orang Tua Siswa via WhatsApp')).toContain('ananda');

  await ask('Buatkan pesan untuk orang tuanya');
  const message = answer.getByRole('region', { name: 'Notifikasi WhatsApp Wali Murid' });
  // What a person will be held to stands on the card word for word.
  await expect(message).toContainText(await sentBy(message, 'Buka WhatsApp'));

  await chat.getByRole('button', { name: /Siswa Remedial/ }).click();
  const offer = answer.getByRole('region', { name: 'Surat Pemberitahuan Remedial' }).first();
  // Taken from the offer, so that the letter is held to the same score whatever the data holds:
  // "Capaian Nilai: 68" asks for "Nilai Terakhir: 68" in the letter.
  const score = /Capaian Nilai: ([\d.]+)/.exec(await offer.innerText())![1]!;
  await offer.getByRole('button').click();
  const letter = page.getByRole('dialog', { name: 'Surat Pemberitahuan Remedial' });
  await expect(letter).toContainText(`Nilai Terakhir: ${score} (Di bawah KKM 76)`);
  await expect(letter).toContainText('Kota Bogor');
  await letter.getByRole('button', { name: 'Cetak Surat (Print / PDF)' }).click();
  await expect(page).toHaveTitle('Tercetak: 1');
  // The letter lies above the chat: one press closes the one, the next the other.
  await page.keyboard.press('Escape');
  await expect(letter).toBeHidden();
  // Checked between the two presses, since a single Escape that closed both layers would pass the
  // last check as well.
  await expect(chat).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(chat).toBeHidden();
  // Opened again, the chat must still have its last answer, so closing it doesn't end the
  // conversation.
  await page.getByTitle('Tanya Nelo AI').click();
  await expect(answer).toContainText('di bawah KKM');
});

test('parents hear nothing that was corrected since the assistant wrote it', async ({
  page,
  school,
  signIn,
}) => {
  await signIn('walikelas');
  await page.getByTitle('Tanya Nelo AI').click();
  await page.getByLabel('Pertanyaan', { exact: true }).fill('Buatkan pesan untuk orang tua');
  await page.keyboard.press('Enter');
  const message = page.getByRole('region', { name: 'Notifikasi WhatsApp Wali Murid' });
  await expect(message).toContainText('Kami ingin berbincang');
  // The whole line is kept, label included; the query below looks for a student's name inside it.
  const child = await message.getByText(/^Siswa: /).textContent();
  const known = 'select nis from siswa where strpos($1, nama) > 0';
  // Both grounds for the message are removed behind the page's back: no absence is left, and 91
  // lies above the pass mark of 76. The card on the screen is still the old one when its button is
  // pressed.
  await school.db.pg.query(`update absensi set status = 'Hadir' where nis in (${known})`, [child]);
  await school.db.pg.query(`update nilai set skor = 91 where nis in (${known})`, [child]);
  await message.getByRole('button', { name: 'Buka WhatsApp' }).click();
  await expect(page.getByText('Data Baru Saja Berubah')).toBeVisible();
  await expect(page.getByText(child!)).toBeHidden();
});

/** A figure of each one's day as the assistant says it, from what the account itself may read. */
const FIGURES: Record<string, (client: Client, school: string) => Promise<string>> = {
  kepsek: async (client, school) => {
    // Asks for the count without the rows, so a limit on rows per answer can't shorten it.
    const { count } = await client
      .from('siswa')
      .select('*', { count: 'exact', head: true })
      .match({ id_sekolah: school, status: 'Aktif' });
    return `/${count} Siswa`;
  },
  staftu: async (client, school) => {
    // The expected figure stops at 20: a school with 35 letters is expected to read "Arsip
    // Persuratan: 20".
    const { data } = await client.from('surat').select('id').eq('id_sekolah', school).limit(20);
    return `Arsip Persuratan: ${data!.length} `;
  },
  bendahara: async (client, school) => {
    const { data } = await client.rpc('tunggakan_spp', { p_id_sekolah: school });
    // Adds up the rows' student counts: 3 and 5 give 8, and an empty list gives 0 rather than an
    // error.
    return ` ${data!.reduce((sum, { siswa }) => sum + siswa, 0)} Siswa`;
  },
};

// The key serves as test name and as account to sign in with, so an entry in FIGURES is all that a
// further account needs.
for (const [username, figureOf] of Object.entries(FIGURES)) {
  test(`${username} is answered from the figures of the own duties`, async ({ page, school, signIn }) => {
    await page.setViewportSize(DESKTOP);
    await signIn(username);
    // DIGEST doesn't match either of the card's pending names, so the chat isn't opened while the
    // card is still at work.
    await expect(page.getByRole('button', DIGEST)).toBeVisible();
    await page.getByTitle(/^Tanya (Akuntan )?Nelo AI$/).click();
    const chat = page.getByRole('dialog');
    await chat.getByLabel('Pertanyaan', { exact: true }).fill('Tampilkan angka terbaru');
    await page.keyboard.press('Enter');
    // The signed-in user is kept in the browser's storage, so the school can be read from there
    // once signIn is through.
    const { id_sekolah } = await page.evaluate(() => JSON.parse(localStorage.getItem('TaviNeloUser')!));
    const figure = await figureOf(await school.as(username), id_sekolah);
    await expect(chat.getByRole('article', ANSWER).last()).toContainText(figure);
  });
}

test('students find no assistant', async ({ page, signIn }) => {
  await signIn('siswa');
  // A check for something hidden passes at once while the page is still loading; waiting for a
  // quiet network gives a late button the time to show up.
  await page.waitForLoadState('networkidle');
  await expect(page.getByText('Nelo AI')).toBeHidden();
  await expect(page.getByTitle('Tanya Nelo AI')).toBeHidden();
});

test('a notice opens the briefing, from which parents of the own class hear what was learned', async ({
  page,
  school,
  signIn,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('walikelas');
  // The entry has a topic for parents and a remark that names a student. The class comes from the
  // teacher's own account, so the briefing has something of the own class to send.
  await school.db.pg.query(
    `insert into jurnal_akademik (id_sekolah, tanggal, kelas, mata_pelajaran, materi_kegiatan)
     select id_sekolah, $1, wali_kelas, 'Matematika', E'[TOPIK] Barisan geometri\n[URAIAN] Yudha menyontek' from akun where username = 'walikelas'`,
    [todayWib()],
  );
  await page.goto('/?open_nelo=1');
  const briefing = page.getByRole('dialog', { name: /Nelo AI/ });
  await briefing.getByRole('button', { name: 'Kirim ke HP Ortu' }).click();
  // The question may come as either kind of dialog; whichever is there is taken.
  const question = page.getByRole('alertdialog').or(page.getByRole('dialog', { name: /^Kirim Catatan/ }));
  await expect(question).toContainText('Matematika: Barisan geometri');
  await expect(question).not.toContainText('Yudha');
  await page.getByRole('button', { name: 'Ya, Kirim Sekarang' }).click();
  await expect(page.getByText('Masuk Antrean', { exact: true })).toBeVisible();
  // Distinct folds the queued messages into one row per class and outcome. A single row with true
  // thus means that none went to another class and none lacks the topic; one stray message would
  // add a second row.
  const { rows } = await school.db.pg.query<{ kelas: string; pesan: string }>(
    `select distinct penerima ->> 'kelas' as kelas, isi ->> 'pesan' like '%Barisan geometri%' as pesan
     from layanan.notifikasi_keluar where fungsi = 'cron-laporan-nelo'`,
  );
  expect(rows).toEqual([{ kelas: 'XI-IPA-1', pesan: true }]);
});

test.describe('before anything lies on the device', () => {
  // Requests answered by a service worker don't pass through page.route, so the scripts could
  // still arrive from its cache.
  test.use({ serviceWorkers: 'block' });

  test('the home screen does without the assistant when its code is missing', async ({ page, signIn }) => {
    // Cuts off the scripts of both assistant windows whatever build hash their names carry; the
    // rest of the app loads as usual.
    await page.route(/assets\/(NeloChatWidget|NeloBriefingModal)-[^/]+\.js/, route => route.abort());
    await signIn('guru');
    await page.getByRole('button', DIGEST).click();
    await expect(page.getByText('Aplikasi Sudah Diperbarui')).toBeVisible();
    await page.getByRole('button', { name: 'Nanti' }).click();
    await expect(page.getByRole('navigation', { name: 'Modul' })).toBeVisible();
    await expect(page.getByTitle('Tanya Nelo AI')).toBeHidden();
  });
});
