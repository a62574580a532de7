/**
 * Whether a field of the form, or of the whole page, refuses what stands in it, as those marked `data-refused` do: then
 * nothing is saved. Shows which.
 */
export function hasRefused(form: ParentNode = document): boolean {
  const field = form.querySelector<HTMLElement>('[data-refused]:enabled');
  // What is wrong is told when a field is left.
  field?.blur();
  field?.focus();
  return field !== null;
}
