import { JsonTextField, type JsonTextFieldProps } from './JsonTextField.tsx';

/** The text of a policy, with what can be done with it above and what is wrong with it below. */
export function PolicyTextField(props: Omit<JsonTextFieldProps, 'what' | 'placeholder'>) {
  return (
    <JsonTextField {...props} what="policy" placeholder='{"Version": "2012-10-17", "Statement": [...]}' />
  );
}
