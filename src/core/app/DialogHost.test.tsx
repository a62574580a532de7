// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { mountDialogHost } from './DialogHost';
import { dialogService } from './dialogService';

it('a form that asks for a name has the focus again once it is given', async () => {
  document.body.innerHTML = '<button>Tambah Khusus</button>';
  const opener = document.querySelector('button')!;
  opener.focus();
  mountDialogHost();
  const answer = dialogService.fire<string>({ title: 'Nama', input: 'text', inputValue: 'Lembur' });
  // The host draws and moves the focus some time after fire returns, so the test has to wait for
  // the field.
  await vi.waitFor(() => expect(document.activeElement?.tagName).toBe('INPUT'));
  // requestSubmit fires the submit event, which submit() would skip, and so runs the dialog's own
  // confirm.
  document.querySelector('form')!.requestSubmit();
  expect((await answer).value).toBe('Lembur');
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});
