import { json } from '@codemirror/lang-json';
import { sql } from '@codemirror/lang-sql';
import { HighlightStyle, type Language, StreamLanguage, syntaxHighlighting } from '@codemirror/language';
import { shell } from '@codemirror/legacy-modes/mode/shell';
import { EditorView } from '@codemirror/view';
import { tags } from '@lezer/highlight';
import CodeMirror, { type Extension, ExternalChange } from '@uiw/react-codemirror';
import { useLayoutEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { useSteady } from '../hooks/useSteady.ts';
import { mergeClassNames } from './mergeClassNames.ts';
import { useThemeMode } from './useThemeMode.ts';

const languages = { json, sql: () => sql(), shell: () => StreamLanguage.define(shell) };

export interface CodeEditorProps {
  /** Its accessible name. */
  'aria-label': string;
  'aria-describedby'?: string | undefined;
  'aria-invalid'?: boolean;
  value: string;
  onChange?: (value: string) => void;
  placeholder?: string;
  readOnly?: boolean;
  autoFocus?: boolean;
  /** Shows it in colours: a language that the editor knows, or one that comes along. Without, it is a plain text field. */
  language?: keyof typeof languages | Language | undefined;
  /** Has line numbers, and closes brackets by itself. */
  isForCode?: boolean;
  /** What else it can do, such as completing words. Always the same value, as it sets itself up anew for another one. */
  abilities?: Extension;
  /** Gives the height; or else `maxHeight` says how far it grows with its text. */
  className?: string;
  maxHeight?: string;
}

/** Edits or shows a text of up to many megabytes, of which only the part in sight is drawn. */
export function CodeEditor({
  'aria-label': label,
  'aria-describedby': description,
  'aria-invalid': isInvalid = false,
  value,
  onChange,
  placeholder = '',
  readOnly = false,
  autoFocus = false,
  language,
  isForCode = false,
  abilities,
  className,
  maxHeight,
}: CodeEditorProps) {
  const { isDark } = useThemeMode();
  const { change } = useSteady({
    // At once, as the editor goes back to a text that is given to it late. And always the same function, as it sets
    // itself up anew for another one.
    change: (text: string) => flushSync(() => onChange?.(text)),
  });
  const extensions = useMemo(
    () => [
      ...(language ? [typeof language === 'string' ? languages[language]() : language] : []),
      EditorView.lineWrapping,
      ...(abilities ? [abilities] : []),
      EditorView.contentAttributes.of({
        'aria-label': label,
        ...(description && { 'aria-describedby': description }),
        ...(isInvalid && { 'aria-invalid': 'true' }),
      }),
    ],
    [language, abilities, label, description, isInvalid],
  );

  const [view, setView] = useState<EditorView>();
  const [firstValue] = useState(value);
  // By itself, the editor takes a text that is given to it while the user types late, over what was typed since.
  useLayoutEffect(() => {
    if (view && view.state.doc.toString() !== value)
      view.dispatch({
        changes: { from: 0, to: view.state.doc.length, insert: value },
        annotations: ExternalChange.of(true),
        // A step of its own for those who undo it.
        userEvent: 'replace',
      });
  }, [view, value]);

  return (
    <div
      className={mergeClassNames(
        'has-focus-visible:border-accent has-focus-visible:outline-2 has-focus-visible:outline-accent/30',
        className,
      )}
    >
      <CodeMirror
        value={firstValue}
        onCreateEditor={setView}
        onChange={change}
        placeholder={placeholder}
        readOnly={readOnly}
        autoFocus={autoFocus}
        theme={isDark ? darkTheme : lightTheme}
        extensions={extensions}
        {...(maxHeight ? { maxHeight } : { height: '100%', className: 'h-full' })}
        // The Tab key leads on to the next control, as everywhere.
        indentWithTab={false}
        basicSetup={isForCode ? codeSetup : textSetup}
      />
    </div>
  );
}

const codeSetup = { autocompletion: false, tabSize: 2 };
const textSetup = {
  ...codeSetup,
  lineNumbers: false,
  foldGutter: false,
  highlightActiveLine: false,
  closeBrackets: false,
  bracketMatching: false,
  indentOnInput: false,
  highlightSelectionMatches: false,
  searchKeymap: false,
};

const colour = (name: string) => `var(--color-${name})`;

const highlighting = syntaxHighlighting(
  HighlightStyle.define([
    { tag: [tags.propertyName, tags.attributeName, tags.keyword], color: colour('accent') },
    { tag: tags.comment, color: colour('muted') },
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
      '&.cm-focused': { outline: 'none' },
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
      // The window's own colour for selected text is for another background.
      '.cm-content ::selection': { color: 'currentColor' },
      '.cm-placeholder': { color: colour('muted') },
      '.cm-tooltip': {
        border: `1px solid ${colour('line-strong')}`,
        borderRadius: 'var(--radius-md)',
        backgroundColor: colour('floating'),
        color: colour('ink'),
        overflow: 'hidden',
      },
      '.cm-tooltip-autocomplete ul li[aria-selected]': {
        backgroundColor: colour('selected'),
        color: colour('ink'),
      },
      '.cm-completionDetail': { color: colour('muted') },
      '.cm-diagnostic': { padding: '4px 8px', fontFamily: 'var(--font-sans)' },
      '.cm-panels': { backgroundColor: colour('floating'), color: colour('ink') },
      '.cm-panels-bottom': { borderTop: `1px solid ${colour('line')}` },
      '.cm-panel.cm-search': { padding: '6px 28px 6px 8px', fontFamily: 'var(--font-sans)' },
      '.cm-panel.cm-search label': { fontSize: '12px' },
      '.cm-panel.cm-search [name=close]': { top: '6px', right: '8px', fontSize: '16px' },
      '.cm-textfield, .cm-button': {
        border: `1px solid ${colour('line-strong')}`,
        borderRadius: 'var(--radius-sm)',
        background: colour('surface'),
        padding: '2px 8px',
        fontSize: '12px',
      },
      '.cm-button:hover': { background: colour('hover') },
      '.cm-searchMatch': { backgroundColor: `color-mix(in srgb, ${colour('warning')} 30%, transparent)` },
      '.cm-searchMatch-selected': {
        backgroundColor: `color-mix(in srgb, ${colour('warning')} 60%, transparent)`,
      },
    },
    { dark },
  ),
  highlighting,
];

const lightTheme = themeFor(false);
const darkTheme = themeFor(true);
