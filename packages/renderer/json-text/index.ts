export { CopySettingButton } from './CopySettingButton.tsx';
export { JsonTextField, type JsonTextFieldProps, JsonTextHeader } from './JsonTextField.tsx';
export { jsonFault } from './jsonFault.ts';
export { PolicyTextField } from './PolicyTextField.tsx';
export { prettyJson } from './prettyJson.ts';
