import { expect, it } from 'vitest';
import { DEFAULT_BRANDING, resolveBrandingConfig } from './brandingConfig';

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
