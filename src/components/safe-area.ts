/** Pixels that a notch or a status area takes from the display; read anew at every call. */
export const getSafeAreaTop = () => inset('top');
export const getSafeAreaBottom = () => inset('bottom');

function inset(side: 'top' | 'bottom'): number {
  const style = getComputedStyle(document.documentElement);
  const pixels = (variable: string) => parseFloat(style.getPropertyValue(variable)) || 0;
  return pixels(`--sa-${side}`) || pixels(`--sa-${side}-const`);
}
