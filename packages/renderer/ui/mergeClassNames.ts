import { extendTailwindMerge } from 'tailwind-merge';

/** Knows the sizes and shadows that only the window's own theme has. */
const merge = extendTailwindMerge({
  extend: {
    theme: {
      spacing: ['compact', 'control', 'comfortable', 'row', 'row-dense', 'toasts'],
      container: ['dialog'],
      text: ['2xs', 'code'],
      shadow: ['sheet', 'raised', 'destructive', 'menu', 'dialog'],
      animate: [
        'appear-late',
        'fade-in',
        'fade-out',
        'pop-in',
        'pop-out',
        'dialog-in',
        'dialog-out',
        'slide-in',
        'slide-out',
        'sweep',
        'toast-in',
        'toast-out',
      ],
    },
    classGroups: { duration: [{ duration: ['fast', 'medium', 'slow'] }] },
  },
});

/** Joins class lists. Where two classes set the same thing, the later one stays, so the caller's come last. */
export function mergeClassNames(...lists: (string | false | undefined)[]): string {
  return merge(...lists);
}
