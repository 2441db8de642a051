const guides: Record<string, string> = import.meta.glob('./guides/*.md', {
  eager: true,
  query: '?raw',
  import: 'default',
});

/** What to install, and how to run a program of the language outside Corvane, as Markdown. */
export function sdkSetupGuide(language: string): string {
  return guides[`./guides/${language}.md`] ?? '';
}
