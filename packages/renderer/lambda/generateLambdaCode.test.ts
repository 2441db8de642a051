/*
 * Tests the generator from outside: a small config goes in, and the handler, template and set-up
 * text that come out are examined. JSON and YAML templates are parsed before they are compared, so
 * most checks do not depend on layout. The last two tests cover the stack's class name and the
 * step from form to config.
 */
import { expect, test } from 'vitest';
import { parse } from 'yaml';
import { codeConfigOf } from './form/codeConfigOf.ts';
import { lambdaBuilderDefaults } from './form/lambdaBuilderForm.ts';
import { generateLambdaCode } from './generateLambdaCode.ts';
import type { LambdaCodeConfig } from './lambdaCodeConfig.ts';
import { stackClassName } from './templates/cdkStack.ts';

/**
 * Only the three required values, so that whatever else shows up in the output comes from
 * defaults.
 */
const config: LambdaCodeConfig = { functionName: 'thumbs', bucketName: 'photos', region: 'eu-west-1' };
const generate = (
  more: Partial<LambdaCodeConfig> = {},
  runtime = 'nodejs24.x',
  format = 'cloudformation-json',
) => generateLambdaCode({ ...config, ...more }, runtime, format);
/**
 * Works only with the default format, as the result is read as JSON.
 */
const templateOf = (more: Partial<LambdaCodeConfig>, runtime?: string) =>
  JSON.parse(generate(more, runtime).iacTemplate);

test('the first event decides about the handler, and the template names them all', () => {
  // Tagging comes first and so picks the handler, though an upload event follows it.
  const eventTypes = ['s3:ObjectTagging:Put', 's3:ObjectCreated:Put'];
  expect(generate({ eventTypes }).handlerCode).toContain('GetObjectTaggingCommand');
  expect(templateOf({ eventTypes }).Resources.BucketNotification.Properties.Events).toEqual(eventTypes);
  expect(generate({ eventTypes: [] }).handlerCode).toContain('Received S3 ObjectCreated event');
  // Older Node.js versions must get the very handler of the newest.
  for (const runtime of ['nodejs20.x', 'nodejs22.x']) {
    expect(generate({}, runtime).handlerCode).toBe(generate().handlerCode);
  }
  // Two things at once: Python versions share a handler, and that handler is the same with and
  // without X-Ray.
  expect(generate({}, 'python3.12')).toMatchObject({
    handlerCode: generate({ enableXray: false }, 'python3.14').handlerCode,
    handlerFilename: 'handler.py',
    iacFilename: 'template.json',
    dependencies: ['boto3', 'aws-lambda-powertools[tracer]'],
  });
  // This event belongs to no category, hence the "undefined" in the message.
  expect(() => generate({ eventTypes: ['s3:ObjectAcl:Put'] })).toThrow(
    'No handler template found for runtime nodejs24.x and category undefined',
  );
  expect(() => generate({}, 'nodejs24.x', 'terraform')).toThrow('Unknown IaC format: terraform');
});

test('no event is named twice, as S3 refuses two rules for one', () => {
  const eventTypes = ['s3:ObjectCreated:Put', 's3:ObjectCreated:*', 's3:ObjectRemoved:Delete'];
  const { Events } = templateOf({ eventTypes }).Resources.BucketNotification.Properties;
  // The single Put is dropped because the wildcard covers it; the removal stays, as no wildcard
  // here includes it.
  expect(Events).toEqual(['s3:ObjectCreated:*', 's3:ObjectRemoved:Delete']);
  // The blank in the prefix has to appear as a plus sign, the form in which S3 compares filter
  // values.
  const stack = generate({ eventTypes, prefix: 'my photos/' }, 'nodejs24.x', 'cdk-typescript').iacTemplate;
  expect(stack.match(/addEventNotification.*/g)).toEqual([
    "addEventNotification(s3.EventType.OBJECT_CREATED, destination, { prefix: 'my+photos/' });",
    "addEventNotification(s3.EventType.OBJECT_REMOVED_DELETE, destination, { prefix: 'my+photos/' });",
  ]);
});

test('the rights are those of the code that is exported', () => {
  // Reads the first statement of the first policy, so the order of statements in the template
  // matters here.
  const actionsOf = (more: Partial<LambdaCodeConfig>) =>
    templateOf(more).Resources.LambdaExecutionRole.Properties.Policies[0].PolicyDocument.Statement[0].Action;
  expect(actionsOf({})).toEqual(['s3:GetObject', 's3:GetObjectTagging', 's3:GetObjectVersion']);
  // The edited code replaces the template's when rights are worked out: naming a delete command
  // raises the three actions to eight.
  expect(actionsOf({ code: 'new DeleteObjectCommand()' })).toHaveLength(8);
  expect(() => generate({ extraActions: ['iam:PassRole'] })).toThrow('Refusing to grant "iam:PassRole"');
});

test('the set-up text names all packages, and a mistake in them takes nothing else away', () => {
  // Takes the first JSON block of the text, up to the nearest closing fence.
  const packagesOf = (text: string) => JSON.parse(/```json\n([\s\S]*?)```/.exec(text)![1]!).dependencies;
  const { setupInstructions, dependencies } = generate({ ownPackages: 'sharp@^0.34\nzod' });
  expect(packagesOf(setupInstructions)).toMatchObject({ sharp: '^0.34', zod: 'latest' });
  expect(Object.keys(packagesOf(setupInstructions))).toEqual(expect.arrayContaining(dependencies));
  expect(generate({ ownPackages: 'pillow' }, 'python3.14').setupInstructions).toContain(
    '```txt\nboto3\naws-lambda-powertools[tracer]\npillow\n```',
  );
  // A capital letter is not allowed in a new npm name. The text is still written, without the
  // package but with the reason.
  const faulty = generate({ ownPackages: 'Sharp' }).setupInstructions;
  expect(packagesOf(faulty)).not.toHaveProperty('Sharp');
  expect(faulty).toContain('Invalid npm package name: Sharp');
});

test('texts stay what they are in each kind of YAML', () => {
  // Quotes, a backslash, a placeholder, a comment's end, control characters and Unicode line
  // breaks: each would change or break a text that was written unquoted or poorly escaped.
  const odd = 'it\'s "quoted" \\ ${x} */ #\n\r\t\u0000\u0007\u0085\u2028\u202e: yes';
  const existingRoleArn = `arn:aws:iam::123456789012:role/it's/"a"/\\/\${x}/*/thumbs`;
  for (const format of ['sam-yaml', 'cloudformation-yaml']) {
    const more = { description: odd, existingRoleArn, environmentVariables: { TEXT: odd, REGION: 'mine' } };
    // Read by the rules of YAML 1.1, which count U+0085 and U+2028 as line breaks.
    const template = parse(generate(more, 'nodejs24.x', format).iacTemplate, { version: '1.1' });
    expect(template.Description).toBe(odd);
    expect(template.Resources.PipelineFunction.Properties).toMatchObject({
      Description: odd,
      Role: existingRoleArn,
      Environment: { Variables: { TEXT: odd, REGION: 'mine' } },
    });
    expect(template.Outputs.RoleArn.Value).toBe(existingRoleArn);
    // With a role of the user's own no execution role may be created, yet the one for the
    // notification is still needed.
    expect(template.Resources).not.toHaveProperty('LambdaExecutionRole');
    expect(template.Resources).toHaveProperty('NotificationRole');
  }
});

test('each function has a stack of its own name', () => {
  // The hyphen cannot stand in a class name. The hex digits keep names apart that would otherwise
  // become equal without it.
  expect(stackClassName('img-resize')).toBe('Corvaneimgresize944269a3Stack');
  expect(stackClassName('--')).toMatch(/^CorvanePipeline[\da-f]+Stack$/);
});

test('code is made of what the form says', () => {
  // Holds a doubled comma, a name with blanks around it and an ARN that is none. The empty entry
  // vanishes, the name is trimmed while its value keeps its blanks, and the role becomes
  // undefined.
  const form = {
    ...lambdaBuilderDefaults(),
    extraActions: 'sqs:SendMessage,, s3:PutObjectAcl',
    environment: [{ key: ' A ', value: ' b ' }],
    executionRoleMode: 'existing' as const,
    existingRoleArn: 'no role',
  };
  expect(codeConfigOf(form)).toMatchObject({
    accessLevel: undefined,
    extraActions: ['sqs:SendMessage', 's3:PutObjectAcl'],
    environmentVariables: { A: ' b ' },
    existingRoleArn: undefined,
  });
});
