/** The `ref` of what scrolls or holds it: when that gets shorter, as toasts make it, what has the focus stays in sight. */
export function keepFocusInSight(element: HTMLElement | null) {
  if (!element) return;
  let height = 0;
  const observer = new ResizeObserver(() => {
    const focused = document.activeElement;
    if (element.clientHeight < height && element.contains(focused))
      focused!.scrollIntoView({ block: 'nearest' });
    height = element.clientHeight;
  });
  observer.observe(element);
  return () => observer.disconnect();
}
