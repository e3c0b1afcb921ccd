/** Lets the user choose a file of this device; nothing when the dialog is closed without one. */
export function chooseFile(accept: string): Promise<File | undefined> {
  const field = document.createElement('input');
  field.type = 'file';
  field.accept = accept;
  return new Promise((resolve) => {
    field.addEventListener('change', () => resolve(field.files?.[0]));
    field.addEventListener('cancel', () => resolve(undefined));
    field.click();
  });
}
