import { JsonTextField } from '../editing/JsonTextField.tsx';
import type { useCorsEditor } from './useCorsEditor.ts';

interface Props {
  editor: ReturnType<typeof useCorsEditor>;
  /** Without it, the rules can only be read. */
  onChange?: ((text: string) => void) | undefined;
  /** Takes the height that there is, and tells how rules look only to whom has none. */
  fills?: boolean;
}

/** The CORS rules of a bucket as JSON. */
export function CorsField({ editor: { text, fault, hasRules, isEmptied }, onChange, fills = false }: Props) {
  return (
    <JsonTextField
      label={onChange ? 'CORS Rules JSON' : 'CORS Rules JSON (Read-only)'}
      what="CORS configuration"
      placeholder='[{"AllowedHeaders":["*"],"AllowedMethods":["GET"],"AllowedOrigins":["*"],"ExposeHeaders":[]}]'
      text={text}
      onChange={onChange}
      fault={fault}
      fills={fills}
      hint={
        onChange &&
        (isEmptied ? 'To remove all rules, delete the CORS configuration.' : (!fills || !hasRules) && example)
      }
    />
  );
}

const example = (
  <>
    Enter a JSON array of CORS rules. Example:{' '}
    <code className="wrap-anywhere font-mono">{'[{"AllowedOrigins":["*"],"AllowedMethods":["GET"]}]'}</code>
  </>
);
