/*
 * Shows the text of a CORS editor as a JSON field and picks the hint below it from the state of
 * that editor. `corsText` builds the label, text and handler both for this field and for a header
 * that a screen draws apart from it, so the two agree. Without `onChange` the label says read-only
 * and no hint is given.
 */
import { JsonTextField, type JsonTextFieldProps } from '../../json-text/index.ts';
import type { useCorsEditor } from './useCorsEditor.ts';

interface Props extends Pick<JsonTextFieldProps, 'onChange' | 'hasHeader'> {
  editor: ReturnType<typeof useCorsEditor>;
  /** Tells how rules look. */
  hasExample?: boolean;
}

/** The CORS rules of a bucket as JSON. */
export function CorsField({ editor, onChange, hasExample = true, hasHeader = true }: Props) {
  const { text, fault, isEmptied } = editor;
  return (
    <JsonTextField
      {...corsText(text, onChange)}
      hasHeader={hasHeader}
      fills
      placeholder='[{"AllowedHeaders":["*"],"AllowedMethods":["GET"],"AllowedOrigins":["*"],"ExposeHeaders":[]}]'
      fault={fault}
      hint={
        onChange &&
        (isEmptied ? 'To remove all rules, delete the CORS configuration.' : hasExample && example)
      }
    />
  );
}

/** The text of CORS rules, for a `JsonTextField` or a `JsonTextHeader`. */
export const corsText = (text: string, onChange: JsonTextFieldProps['onChange']) => ({
  label: onChange ? 'CORS Rules JSON' : 'CORS Rules JSON (Read-only)',
  what: 'CORS configuration',
  text,
  onChange,
});

/**
 * Stands below its use, which works because `CorsField` reads it only when it renders.
 */
const example = (
  <>
    Enter a JSON array of CORS rules. Example:{' '}
    <code className="wrap-anywhere font-mono">{'[{"AllowedOrigins":["*"],"AllowedMethods":["GET"]}]'}</code>
  </>
);
