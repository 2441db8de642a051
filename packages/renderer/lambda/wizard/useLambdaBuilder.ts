import { corvaneRoleNamesForFunction } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { useDeferredValue, useMemo, useState } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { findLambdaDraftForBucket, saveLambdaDraft } from '../drafts/lambdaDrafts.ts';
import { codeConfigOf } from '../form/codeConfigOf.ts';
import {
  type LambdaBuilderForm,
  type LambdaBuilderStep,
  lambdaBuilderDefaults,
  lambdaBuilderSteps,
} from '../form/lambdaBuilderForm.ts';
import { type GeneratedLambdaCode, generateLambdaCode } from '../generateLambdaCode.ts';
import { fromLambdaProject, toLambdaProject } from '../project/lambdaProject.ts';
import { lambdaProjectFingerprint } from '../project/projectFingerprint.ts';
import { validateFunctionName, validateLambdaProject } from '../project/validateLambdaProject.ts';
import { type LoadedFunction, type RedeployOrigin, redeployPackageFor } from '../redeploy/loadedFunction.ts';
import { newSimulation, type SimulationState } from '../simulation/simulationState.ts';

type Language = 'node' | 'python';

/** What a builder begins with in place of the bucket's last draft. */
export interface HandlerTemplate {
  code: string;
  form: Partial<LambdaBuilderForm>;
}

interface Place {
  bucketName: string;
  region: string;
  template?: HandlerTemplate | undefined;
}

interface BuilderState {
  step: LambdaBuilderStep;
  form: LambdaBuilderForm;
  /** The name for a new role. */
  roleName: string;
  /** What the user has made of the handler in each language. */
  edits: Partial<Record<Language, string | undefined>>;
  /** The same as the last draft has it. */
  savedEdits: BuilderState['edits'];
  /** What was in sight last of the step "Code". */
  codeTab: string;
  simulation?: SimulationState;
  /** The function at AWS that the builder was filled from. */
  origin?: RedeployOrigin;
  validationError?: string | undefined;
  /** One line about what has happened last. */
  status: string;
}

/** A function for a bucket's events, as far as the user has come with it. */
export function useLambdaBuilder(place: Place) {
  const [state, setState] = useState(() => startOf(place));
  const update = (changes: Partial<BuilderState>) => setState((before) => ({ ...before, ...changes }));
  const { step, form, roleName, edits, savedEdits } = state;
  const language = languageOf(form);
  const editedCode = edits[language];
  const isWritten = lambdaBuilderSteps.indexOf(step) >= lambdaBuilderSteps.indexOf('code');
  // While the user types, the templates follow when there is time.
  const seen = useDeferredValue(editedCode);
  const fingerprint = useMemo(
    () => lambdaProjectFingerprint({ ...toLambdaProject(form, { roleName }), editedCode: seen }),
    [form, roleName, seen],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the fingerprint tells when form or code have changed
  const output = useMemo(() => (isWritten ? generate(form, seen) : {}), [isWritten, fingerprint]);

  const goTo = (offset: number) => {
    const next = lambdaBuilderSteps[lambdaBuilderSteps.indexOf(step) + offset];
    if (next) update({ step: next, validationError: undefined });
  };
  return {
    ...state,
    ...output,
    editedCode,
    simulation: state.simulation ?? newSimulation(form),
    hasUnsavedCode: (Object.keys(edits) as Language[]).some((each) => edits[each] !== savedEdits[each]),
    change: (changes: Partial<LambdaBuilderForm>) => setState((before) => changedBy(before, changes)),
    showCodeTab: (codeTab: string) => update({ codeTab }),
    edit: (code: string | undefined) => update({ edits: { ...edits, [language]: code } }),
    simulate: (changes: Partial<SimulationState>) =>
      setState((before) => ({
        ...before,
        simulation: { ...(before.simulation ?? newSimulation(before.form)), ...changes },
      })),
    /** The package that goes back to AWS as it is, in place of a handler. */
    deployedPackage: redeployPackageFor(state.origin, form),
    /** Takes up a function that stands at AWS, to be changed and deployed again. */
    load({ form: loaded, code, roleName, origin }: LoadedFunction) {
      const edits = { [languageOf(loaded)]: code };
      const codeTab = 'handler';
      setState({
        step: 'deploy',
        form: loaded,
        roleName,
        edits,
        savedEdits: edits,
        codeTab,
        origin,
        status: '',
      });
    },
    goBack: () => goTo(-1),
    goToStep: (next: LambdaBuilderStep) => update({ step: next }),
    /** Stays where something has to be mended first, and says what. */
    goOn() {
      const fault = step === 'configure' ? faultOf(form, roleName) : undefined;
      if (fault) update({ validationError: fault });
      else goTo(1);
    },
    /** Throws where this device has no room for the draft. */
    saveDraft() {
      const project = toLambdaProject(form, { roleName, editedCode });
      const updatedAt = new Date().toISOString();
      saveLambdaDraft(localStorage, { project, ...(editedCode !== undefined && { editedCode }), updatedAt });
      update({ savedEdits: { ...savedEdits, [language]: editedCode }, status: 'Draft saved locally' });
    },
  };
}

const languageOf = ({ runtime }: LambdaBuilderForm): Language =>
  isPythonRuntime(runtime) ? 'python' : 'node';

function startOf({ bucketName, region, template }: Place): BuilderState {
  const draft = template ? undefined : findLambdaDraftForBucket(localStorage, bucketName);
  const functionName = `${bucketName.replace(/[^A-Za-z\d]/g, '-').slice(0, 40)}-handler`;
  const form = {
    ...lambdaBuilderDefaults(),
    functionName,
    ...(draft ? fromLambdaProject(draft.project) : template?.form),
    bucketName,
    // S3 calls functions in the bucket's own Region alone.
    region,
  };
  // A damaged draft may lack them, and nobody would get as far as to where they are chosen.
  if (form.eventTypes.length === 0) form.eventTypes = lambdaBuilderDefaults().eventTypes;
  const roleName = draft && Object(draft.project.iam).roleName;
  const codes = draft ? [draft.editedCode, draft.project.source?.code] : [template?.code];
  const code = codes.find((each) => typeof each === 'string');
  const edits = { [languageOf(form)]: code };
  return {
    step: 'configure',
    form,
    roleName: roleName || corvaneRoleNamesForFunction(form.functionName)[0],
    edits,
    savedEdits: edits,
    codeTab: 'handler',
    status: draft
      ? `Restored draft from ${formatDateTime(draft.updatedAt)}`
      : template
        ? 'Loaded from pipeline template'
        : '',
  };
}

/** The proposed name for a role follows the function's, unless the draft has brought another one. */
function changedBy(before: BuilderState, changes: Partial<LambdaBuilderForm>): BuilderState {
  const form = { ...before.form, ...changes };
  const [proposed] = corvaneRoleNamesForFunction(before.form.functionName);
  const [next] = corvaneRoleNamesForFunction(form.functionName);
  const roleName = before.roleName === proposed ? next : before.roleName;
  const { origin } = before;
  if (!origin?.package || redeployPackageFor(origin, form)) return { ...before, form, roleName };
  return {
    ...before,
    form,
    roleName,
    // One file of a package is no handler of its own.
    edits: {},
    savedEdits: {},
    origin: { ...origin, package: undefined },
    status: `The downloaded package of ${origin.functionName} no longer applies; the Builder's generated handler is used instead.`,
  };
}

function faultOf(form: LambdaBuilderForm, roleName: string): string | undefined {
  const name = validateFunctionName(form.functionName);
  if (!name.valid) return name.error;
  return validateLambdaProject(toLambdaProject(form, { roleName })).issues[0]?.message;
}

function generate(
  form: LambdaBuilderForm,
  editedCode: string | undefined,
): { generated?: GeneratedLambdaCode; generationFault?: string } {
  try {
    const config = codeConfigOf(form, editedCode);
    return { generated: generateLambdaCode(config, form.runtime, form.iacFormat) };
  } catch (error) {
    return { generationFault: (error as Error).message };
  }
}
