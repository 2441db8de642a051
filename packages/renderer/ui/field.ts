/** What fields that are typed in or chosen from share. */
export const fieldFrame = [
  'w-full min-w-0 rounded-md border border-line-strong bg-surface text-ink text-sm',
  'transition-[border-color,outline-color] hover:border-muted',
  'focus-visible:border-accent focus-visible:outline-accent/30 focus-visible:outline-offset-0',
  'aria-invalid:border-danger aria-invalid:focus-visible:outline-danger/30',
  'disabled:pointer-events-none disabled:cursor-not-allowed disabled:opacity-40',
].join(' ');
