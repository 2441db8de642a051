/** What menus, lists and popovers share: the surface that floats over the window, and how it comes and goes. */
export const floatingSurface = [
  'z-70 rounded-lg border border-line bg-floating/95 text-ink text-sm shadow-menu backdrop-blur-xl',
  'data-[state=closed]:animate-pop-out data-[state=open]:animate-pop-in',
  // The second click of a double click does nothing again, neither here nor underneath.
  'data-[state=closed]:**:pointer-events-none',
].join(' ');

/** A row of a menu or list. */
export const floatingRow = [
  'relative flex min-h-8 select-none items-center gap-2 rounded-md px-2 py-1 outline-none',
  'data-[disabled]:pointer-events-none data-[highlighted]:bg-hover',
  '[&_svg:not([class*=size-])]:size-4 [&_svg]:shrink-0',
].join(' ');

/** The heading of a group of rows. */
export const floatingLabel = 'px-2 pt-2 pb-1 font-medium text-muted text-xs';

/** The line between groups of rows. */
export const floatingSeparator = '-mx-1 my-1 h-px bg-line';
