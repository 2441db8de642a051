/** A menu row's title with a smaller line under it. */
export function MenuText({ title, detail }: { title: string; detail: string }) {
  return (
    <span className="min-w-0">
      <span className="block truncate">{title}</span>
      <span className="block text-muted text-xs">{detail}</span>
    </span>
  );
}
