/** In milliseconds. */
const pause = 50;
const tries = 21;
const marked = 1600;

/** Scrolls to an element, which may still be on its way into the page, and marks it for a moment. */
export function scrollToDeepLinkTarget(selector: string, left = tries): void {
  const element = document.querySelector(selector);
  if (!element) {
    if (left > 1) setTimeout(scrollToDeepLinkTarget, pause, selector, left - 1);
    return;
  }
  element.scrollIntoView({ behavior: 'smooth', block: 'start' });
  element.setAttribute('data-deep-link-target', 'true');
  setTimeout(() => element.removeAttribute('data-deep-link-target'), marked);
}
