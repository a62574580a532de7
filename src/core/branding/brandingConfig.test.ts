/*
 * Checks how a school's raw overrides become a complete branding, and how far a colour is darkened
 * for reading.
 */
import { expect, it } from 'vitest';
import { DEFAULT_BRANDING, legibleColour, resolveBrandingConfig } from './brandingConfig';

// '#2563EB' keeps its capitals but equals the default colour, so it isn't custom. '#fff' lacks six
// digits and is dropped.
it.each([
  [{}, false, {}],
  ['teks', false, {}],
  [{ primary_color: '#2563EB' }, false, { primaryColor: '#2563EB' }],
  [{ primary_color: '#fff' }, false, {}],
  [{ app_name: '   ' }, false, {}],
  [{ logo_url: 'https://x/logo.png' }, true, { logoUrl: 'https://x/logo.png' }],
  [{ app_name: ' SIAKAD ', powered_by: '' }, true, { appName: 'SIAKAD' }],
])('resolves %j', (whiteLabel, isCustom, changes) => {
  expect(resolveBrandingConfig(whiteLabel)).toEqual({
    config: { ...DEFAULT_BRANDING, ...changes },
    isCustom,
  });
});

it.each([
  ['#2563eb', '#2563eb'],
  ['#7F1D1D', '#7f1d1d'],
  ['#facc15', '#826a08'],
  ['#ffffff', '#6b6b6b'],
])('makes %s readable as %s', (colour, readable) => expect(legibleColour(colour)).toBe(readable));
