import Markdown from 'react-markdown';
import remarkGfm from 'remark-gfm';

interface Props {
  markdown: string;
  /** Opens a text that lies beside this one. Answers false for all other addresses. */
  onOpenSibling: (fileName: string) => boolean;
}

/** Draws a text with headings, lists and tables. Its links to the web open outside the program. */
export function MarkdownView({ markdown, onOpenSibling }: Props) {
  return (
    <div className={look}>
      <Markdown
        remarkPlugins={[remarkGfm]}
        components={{
          a: ({ href = '', children }) => (
            <a
              href={href}
              onClick={(event) => {
                if (onOpenSibling(href)) event.preventDefault();
              }}
            >
              {children}
            </a>
          ),
          // A wide table scrolls in a narrow window.
          table: ({ children }) => (
            <div className="overflow-x-auto">
              <table>{children}</table>
            </div>
          ),
        }}
      >
        {markdown}
      </Markdown>
    </div>
  );
}

const look = [
  'mx-auto max-w-3xl select-text leading-6 [&>*+*]:mt-4',
  '[&_h1]:font-semibold [&_h1]:text-xl [&_h2]:font-semibold [&_h2]:text-lg [&_h3]:font-semibold',
  // Opening lines and lettered items stand on lines of their own.
  '[&_p]:whitespace-pre-line [&_ul]:list-disc [&_ul]:pl-5 [&_hr]:border-line [&_a]:text-accent [&_a]:underline',
  '[&_blockquote]:border-line-strong [&_blockquote]:border-l-2 [&_blockquote]:pl-4',
  '[&_table]:w-full [&_td]:border [&_td]:border-line [&_td]:px-3 [&_td]:py-1.5 [&_td]:align-top',
  '[&_th]:border [&_th]:border-line [&_th]:bg-canvas [&_th]:px-3 [&_th]:py-1.5 [&_th]:text-left [&_th]:font-medium',
].join(' ');
