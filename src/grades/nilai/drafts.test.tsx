// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { useDrafts } from './drafts';

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

/**
 * Reassigned at each render, because get, put and settle close over that render's held state; a
 * copy kept from before act would still read the earlier drafts.
 */
let drafts: ReturnType<typeof useDrafts>;
function Screen() {
  drafts = useDrafts('A');
  return null;
}

// settle compares under the new number too: '77' matches the saved text '80' and goes, while '8'
// stays.
it('keeps an unsaved score for a student whose number changes', () => {
  const root = createRoot(document.createElement('div'));
  const draw = () => act(() => root.render(<Screen />));
  draw();
  act(() => drafts.put('draft', { '7': '80', '8': '90' }));
  queryClient.setQueryData(['nis_berganti', 'A'], [{ lama: '7', baru: '77' }]);
  draw();
  expect(drafts.get('draft').scores).toEqual({ '77': '80', '8': '90' });
  act(() => drafts.settle('draft', { '77': '80' }));
  expect(drafts.get('draft').scores).toEqual({ '8': '90' });
  act(() => root.unmount());
});
