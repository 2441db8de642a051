import { JsonTextField, type JsonTextFieldProps, JsonTextHeader } from '../editing/JsonTextField.tsx';
import type { useCorsEditor } from './useCorsEditor.ts';

interface HeaderProps {
  editor: ReturnType<typeof useCorsEditor>;
  /** Without it, the rules can only be read. */
  onChange?: ((text: string) => void) | undefined;
}

interface Props extends HeaderProps, Pick<JsonTextFieldProps, 'hasHeader' | 'fills'> {
  /** Tells how rules look. */
  hasExample?: boolean;
}

/** The CORS rules of a bucket as JSON. */
export function CorsField({ editor, onChange, hasExample = true, ...layout }: Props) {
  const { text, fault, isEmptied } = editor;
  return (
    <JsonTextField
      {...describe(onChange)}
      {...layout}
      placeholder='[{"AllowedHeaders":["*"],"AllowedMethods":["GET"],"AllowedOrigins":["*"],"ExposeHeaders":[]}]'
      text={text}
      onChange={onChange}
      fault={fault}
      hint={
        onChange &&
        (isEmptied ? 'To remove all rules, delete the CORS configuration.' : hasExample && example)
      }
    />
  );
}

/** What else can be done with their text, for a place of its own. */
export function CorsTextHeader({ editor: { text }, onChange }: HeaderProps) {
  return <JsonTextHeader {...describe(onChange)} text={text} onChange={onChange} />;
}

const describe = (onChange: HeaderProps['onChange']) => ({
  label: onChange ? 'CORS Rules JSON' : 'CORS Rules JSON (Read-only)',
  what: 'CORS configuration',
});

const example = (
  <>
    Enter a JSON array of CORS rules. Example:{' '}
    <code className="wrap-anywhere font-mono">{'[{"AllowedOrigins":["*"],"AllowedMethods":["GET"]}]'}</code>
  </>
);
