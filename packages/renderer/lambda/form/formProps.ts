import type { LambdaBuilderForm } from './lambdaBuilderForm.ts';

/** What a part of the builder needs to show the form and to change it. */
export interface FormProps {
  form: LambdaBuilderForm;
  change: (changes: Partial<LambdaBuilderForm>) => void;
}
