// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { SessionUser } from '@/core/session/sessionRecord';
import {
  type Banner,
  extractVideoId,
  invites,
  normalizeBannerLink,
  readBannerFeed,
  resolveBannerTutorialLink,
} from './bannerFeed';

// Three of the six entries must fall away: the inactive one, the one with an empty picture
// address, and the null, which must not throw either.
it('shows active banners with a picture, in their order', () => {
  const banner = (id: string, fields: Partial<Banner>) => ({
    id,
    isActive: true,
    imageUrl: '/a.webp',
    ...fields,
  });
  // A missing sortOrder counts as 0, so "first" and "second" tie. The sort is stable and leaves
  // them as they were written, while "last" with 2 goes behind both.
  const feed = readBannerFeed({
    banners: [
      banner('last', { sortOrder: 2 }),
      banner('off', { isActive: false }),
      banner('blank', { imageUrl: '' }),
      null,
      banner('first', {}),
      banner('second', { sortOrder: 0 }),
    ],
  });
  expect(feed?.banners.map(({ id }) => id)).toEqual(['first', 'second', 'last']);
});

// Numbers are held between 2 and 20. Zero does not become 2: it is falsy, so it takes the default
// of 5, just as text that is no number and a missing value do.
it.each([
  [1, 2],
  [60, 20],
  [0, 5],
  ['cepat', 5],
  [undefined, 5],
])('a pause of %s becomes %s seconds', (autoSlideSeconds, seconds) =>
  expect(readBannerFeed({ banners: [], autoSlideSeconds })?.seconds).toBe(seconds),
);

// A null is read as an empty object, an array has no banners field, and banners must itself be an
// array.
it.each([null, [], { banners: {} }])('%j is no feed', feed => expect(readBannerFeed(feed)).toBeNull());

it.each([
  [' ujian.contoh.sch.id/masuk ', 'https://ujian.contoh.sch.id/masuk'],
  ['HTTP://contoh.sch.id', 'HTTP://contoh.sch.id'],
  ['javascript:alert(1)', null],
  ['  ', null],
  [undefined, null],
])('the address %j leads to %s', (address, link) => expect(normalizeBannerLink(address)).toBe(link));

it.each([
  [{}, 'https://youtu.be/kit'],
  [{ tutorialUrl: 'youtu.be/sendiri' }, 'https://youtu.be/sendiri'],
  [{ tutorialUrl: '' }, null],
  [{ comingSoon: true }, null],
  [{ targetUrl: 'www.kit.contoh.sch.id' }, null],
  [{ targetUrl: '' }, null],
])('a banner with %j has the tutorial %s', (fields, link) => {
  const banner = { id: 1, title: 'Kit', targetUrl: 'KIT.contoh.sch.id', ...fields };
  expect(
    resolveBannerTutorialLink(banner, [{ host: 'kit.contoh.sch.id', link: 'https://youtu.be/kit' }]),
  ).toBe(link);
});

/**
 * Eleven characters, with both the underscore and the hyphen that an id may hold; slice(1) below
 * leaves ten, which is refused.
 */
const ID = 'Ab3_dEf-9Xy';
it.each([
  [`https://youtu.be/${ID}?t=4`, ID],
  [`https://www.youtube.com/watch?v=${ID}`, ID],
  [`https://m.youtube.com/shorts/${ID}`, ID],
  [`https://youtube.com/live/${ID}`, ID],
  [`https://www.youtube-nocookie.com/embed/${ID}`, ID],
  [`https://youtu.be/${ID.slice(1)}`, null],
  [`https://contoh.sch.id/watch?v=${ID}`, null],
  ['bukan alamat', null],
])('%s plays %s', (link, id) => expect(extractVideoId(link)).toBe(id));

it.each([
  ['/ljk', 'guru', true],
  ['/ljk', 'siswa', false],
  ['/ibadah?tab=scan', 'siswa', true],
  ['/panduan.html', 'siswa', true],
])('a banner for %s invites a %s: %s', (path, role, isInvited) => {
  // The origin of the test page makes this a link into the application, so the role counts. Only
  // the pathname is compared, which is why the query after /ibadah does no harm.
  const banner = { id: 1, title: 'LJK', targetUrl: `${location.origin}${path}` };
  expect(invites({ role } as SessionUser, banner)).toBe(isInvited);
  // The same path on another host is not a page of this application, so no role is turned away.
  expect(invites({ role } as SessionUser, { ...banner, targetUrl: `contoh.sch.id${path}` })).toBe(true);
});
