/** Hands data to the browser as a download. */
export function downloadBlob(name: string, data: Blob): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(data);
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
  // The browser reads the data after this task.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
