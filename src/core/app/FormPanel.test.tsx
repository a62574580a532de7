// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import type { PanelProps } from '@/ui/Panel';
import { type DialogOptions, useDialogStore } from './dialogStore';
import { FormPanel } from './FormPanel';

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
vi.mock('./DialogHost', () => ({ mountDialogHost: () => undefined }));
// Leaves of the panel what the form hands it: the submit handler, the buttons and, as
// data-closable, whether it may be closed.
vi.mock('@/ui/Panel', () => ({
  Panel: ({ onSubmit, dismissible, footer }: PanelProps) => (
    <form onSubmit={onSubmit} data-closable={dismissible}>
      {footer}
    </form>
  ),
}));

interface Told {
  toast?: DialogOptions;
  dialog?: DialogOptions;
}

const refuse = () => {
  throw new Error('Nomor sudah dipakai');
};

// Each row gives the answer of onSave, how often onClose must be called and what the store must
// hold afterwards.
it.each<[string, answer: () => DialogOptions | undefined, closings: number, told: Told]>([
  ['closes once stored, and says so', () => ({ title: 'Tersimpan' }), 1, { toast: { icon: 'success' } }],
  [
    'leaves a report that must be read until it is',
    () => ({ title: 'Diblokir', icon: 'warning', toast: false }),
    1,
    { dialog: { icon: 'warning' } },
  ],
  ['stays where something is missing', () => undefined, 0, {}],
  [
    'stays with the reason why it could not be stored',
    refuse,
    0,
    { dialog: { text: 'Nomor sudah dipakai' } },
  ],
])('a form %s', async (_, answer, closings, told) => {
  // FormPanel logs what onSave throws, so the row with refuse would otherwise fill the output.
  vi.spyOn(console, 'error').mockReturnValue();
  useDialogStore.setState({ dialog: null, toast: null });
  // Resolved by hand, so that onSave stays pending and the form can be examined while it saves.
  let arrive = () => {};
  const onSave = vi.fn(() => new Promise<void>(resolve => (arrive = resolve)).then(answer));
  const onClose = vi.fn();
  const page = document.createElement('div');
  const root = createRoot(page);
  await act(async () =>
    root.render(
      <FormPanel title="Formulir" onClose={onClose} onSave={onSave}>
        {null}
      </FormPanel>,
    ),
  );
  const form = page.querySelector('form')!;
  // The event is dispatched on the form and not through the button, so the second press tests the
  // guard in save itself.
  const press = () => act(async () => form.dispatchEvent(new Event('submit', { bubbles: true })));
  await press();
  await press();
  expect(onSave).toHaveBeenCalledOnce();
  expect(form.dataset.closable).toBe('false');

  await act(async () => arrive());
  expect(form.dataset.closable).toBe('true');
  expect(onClose).toHaveBeenCalledTimes(closings);
  const { toast, dialog } = useDialogStore.getState();
  // told is spread over two nulls, so what a row leaves out must be empty: the first row also
  // proves that no dialog was opened.
  expect({ toast, dialog }).toMatchObject({ toast: null, dialog: null, ...told });
  await act(async () => root.unmount());
});
