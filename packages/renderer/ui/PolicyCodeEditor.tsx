/*
 * Narrows the general `CodeEditor` to JSON: callers pass the text and a few chosen props, and the
 * language is fixed here.
 */
import { CodeEditor, type CodeEditorProps } from './CodeEditor.tsx';

type PolicyCodeEditorProps = Pick<
  CodeEditorProps,
  | 'value'
  | 'onChange'
  | 'placeholder'
  | 'readOnly'
  | 'className'
  | 'maxHeight'
  | 'aria-describedby'
  | 'aria-invalid'
> & { 'aria-label'?: string };

/** Edits a policy document as JSON. Screens use `LazyPolicyCodeEditor`. */
export function PolicyCodeEditor({
  placeholder = '{"Version":"2012-10-17","Statement":[]}',
  'aria-label': label = 'Policy document',
  ...rest
}: PolicyCodeEditorProps) {
  // The fixed props follow the spread, so nothing in `rest` can replace them.
  return <CodeEditor {...rest} placeholder={placeholder} aria-label={label} language="json" isForCode />;
}
