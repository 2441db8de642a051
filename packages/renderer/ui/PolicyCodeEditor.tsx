import { json } from '@codemirror/lang-json';
import { HighlightStyle, syntaxHighlighting } from '@codemirror/language';
import { EditorView } from '@codemirror/view';
import { tags } from '@lezer/highlight';
import CodeMirror from '@uiw/react-codemirror';
import { useMemo } from 'react';
import { useThemeMode } from './useThemeMode.ts';

interface PolicyCodeEditorProps {
  value: string;
  onChange?: (value: string) => void;
  placeholder?: string;
  readOnly?: boolean;
  className?: string;
  'aria-label'?: string;
}

/** Edits a policy document as JSON. Screens use `LazyPolicyCodeEditor`. */
export function PolicyCodeEditor({
  value,
  onChange,
  placeholder = '{"Version":"2012-10-17","Statement":[]}',
  readOnly = false,
  className,
  'aria-label': label = 'Policy document',
}: PolicyCodeEditorProps) {
  const { isDark } = useThemeMode();
  const extensions = useMemo(
    () => [json(), EditorView.lineWrapping, EditorView.contentAttributes.of({ 'aria-label': label })],
    [label],
  );
  return (
    <div className={className}>
      <CodeMirror
        value={value}
        {...(onChange && { onChange: (text: string) => onChange(text) })}
        placeholder={placeholder}
        readOnly={readOnly}
        theme={isDark ? darkTheme : lightTheme}
        extensions={extensions}
        height="100%"
        className="h-full"
        // The Tab key leads on to the next control, as everywhere.
        indentWithTab={false}
        basicSetup={{ autocompletion: false, tabSize: 2 }}
      />
    </div>
  );
}

const colour = (name: string) => `var(--color-${name})`;

const highlighting = syntaxHighlighting(
  HighlightStyle.define([
    { tag: tags.propertyName, color: colour('accent') },
    { tag: tags.string, color: colour('success') },
    { tag: tags.number, color: colour('info') },
    { tag: [tags.bool, tags.null], color: colour('warning') },
    { tag: tags.invalid, color: colour('danger') },
  ]),
);

/** The colours themselves know both themes; the editor's own defaults ask which it is. */
const themeFor = (dark: boolean) => [
  EditorView.theme(
    {
      '&': { backgroundColor: colour('surface'), color: colour('ink'), fontSize: '12px' },
      '&.cm-focused': { outline: `2px solid ${colour('accent')}`, outlineOffset: '-2px' },
      '.cm-scroller': { fontFamily: 'var(--font-mono)', lineHeight: '1.6' },
      '.cm-content': { caretColor: colour('ink') },
      '.cm-cursor': { borderLeftColor: colour('ink') },
      '.cm-gutters': { backgroundColor: 'transparent', color: colour('muted'), border: 'none' },
      '.cm-activeLine, .cm-activeLineGutter': {
        backgroundColor: `color-mix(in srgb, ${colour('hover')} 50%, transparent)`,
      },
      '.cm-selectionBackground, &.cm-focused > .cm-scroller > .cm-selectionLayer .cm-selectionBackground': {
        backgroundColor: colour('selected'),
      },
      '.cm-placeholder': { color: colour('muted') },
    },
    { dark },
  ),
  highlighting,
];

const lightTheme = themeFor(false);
const darkTheme = themeFor(true);
