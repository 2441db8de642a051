/** Marks a button behind which something wants the user. */
export function AttentionDot(props: { 'data-testid'?: string }) {
  return (
    <span className="absolute top-1 right-1 size-2 rounded-full bg-warning ring-2 ring-canvas" {...props} />
  );
}
