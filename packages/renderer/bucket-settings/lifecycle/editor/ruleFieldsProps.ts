import type { RuleFaults } from './ruleFaults.ts';
import type { RuleForm } from './ruleForm.ts';

/** What all groups of a rule's fields are given. */
export interface RuleFieldsProps {
  form: RuleForm;
  faults: RuleFaults;
  onChange: (changes: Partial<RuleForm>) => void;
}
