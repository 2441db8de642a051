/*
 * Pins down how script text becomes commands: splitting into lines and words, the differences
 * between Windows and other systems, what is refused and with which sentence, and which commands
 * count as mutating. Cases name their platform or default to Linux, so results do not depend on
 * the machine. The refusal messages are compared in full, so rewording one in the parser means
 * changing it here.
 */
import { describe, expect, test } from 'vitest';
import { parseAwsCliScript } from './parseAwsCliScript.ts';

const args = (script: string, platform: NodeJS.Platform = 'linux') =>
  parseAwsCliScript(script, platform).map((command) => command.args);

/** The words that follow "aws s3 ls " in a script of one command. */
const words = (rest: string, platform?: NodeJS.Platform) => {
  // The length check comes first, so that a case which wrongly splits into two commands fails
  // instead of losing its second half.
  const commands = args(`aws s3 ls ${rest}`, platform);
  expect(commands).toHaveLength(1);
  return commands[0]!.slice(2);
};

test('a script is one command a line, with what each needs to run', () => {
  // Mixes "\n", "\r\n" and a lone "\r" as line ends, with blank lines that must yield no command.
  // The later `--REGION=us-west-2` wins over "eu-west-1", and `args` keeps the capitals that
  // `service` loses.
  const script =
    '\naws S3 ls\r\n\r\n  aws\tsts get-caller-identity --region eu-west-1 --REGION=us-west-2\raws s3 rb s3://b';
  expect(parseAwsCliScript(script, 'linux')).toEqual([
    { args: ['S3', 'ls'], service: 's3', operation: 'ls', mutating: false },
    {
      args: ['sts', 'get-caller-identity', '--region', 'eu-west-1', '--REGION=us-west-2'],
      service: 'sts',
      operation: 'get-caller-identity',
      region: 'us-west-2',
      mutating: false,
    },
    { args: ['s3', 'rb', 's3://b'], service: 's3', operation: 'rb', mutating: true },
  ]);
});

describe('words', () => {
  // Quoted parts that touch form one word, so three of them make "it's", and an empty pair of
  // quotes is still a word. A no-break space separates words like any other, and neither "#" nor a
  // "$" without "(" has a meaning.
  test.each([
    [`'a "b" \\ $(c) ; d'`, ['a "b" \\ $(c) ; d']],
    [`'it'"'"'s' one`, ["it's", 'one']],
    [`"a 'b' | \\"c\\""`, [`a 'b' | "c"`]],
    [`"" ''`, ['', '']],
    ['"a\r\nb"', ['a\r\nb']],
    ['a\u00a0b', ['a', 'b']],
    ['#no $comment', ['#no', '$comment']],
  ])('%j are read alike on every system', (rest, expected) => {
    expect(words(rest)).toEqual(expected);
    expect(words(rest, 'win32')).toEqual(expected);
  });

  // An escaped line break vanishes whole, "\r\n" included, so "a" and "b" join unless a space
  // stands between them. An escaped ";" or "$" is added without the check for shell operators.
  test.each([
    ['a\\\nb', ['ab']],
    ['a \\\r\n  b', ['a', 'b']],
    ['"a\\\r\nb"', ['ab']],
    ['a\\ b \\; \\$(c', ['a b', ';', '$(c']],
  ])('%j are read with the escapes of macOS and Linux', (rest, expected) => {
    expect(words(rest)).toEqual(expected);
  });

  test('a "~" outside quotes is the home folder', () => {
    // Only a "~" that starts a word and is followed by a slash, a space or the end is replaced,
    // which leaves "~ada", "f~/" and "--key=~/g" as typed.
    const script = `aws s3 ls ~ ~/a ~/'b c' '~/d' "~/e" ~ada f~/ --key=~/g`;
    const home = ['/home/ada', '/home/ada/a', '/home/ada/b c', '~/d', '~/e', '~ada', 'f~/', '--key=~/g'];
    expect(parseAwsCliScript(script, 'linux', '/home/ada')[0]!.args.slice(2)).toEqual(home);
  });

  // The backslash takes the space as its character, giving the word " ", and the line break after
  // it ends the command as usual.
  test('on macOS and Linux a backslash before a space continues no line', () => {
    expect(args('aws s3 ls \\ \naws s3 ls')).toEqual([
      ['s3', 'ls', ' '],
      ['s3', 'ls'],
    ]);
  });

  // Before a double quote, two backslashes become one and the quote still closes, while a single
  // one makes the quote a plain character. A backslash standing alone continues the line if only
  // spaces or tabs follow it, and at the end of the script it is a word.
  test.each([
    ['C:\\Users\\me\\dir s3://b/p', ['C:\\Users\\me\\dir', 's3://b/p']],
    ['a \\ \t\r\nb', ['a', 'b']],
    ['"C:\\My Folder\\\\" b', ['C:\\My Folder\\', 'b']],
    ['\\"x\\" "a\\"b"', ['"x"', 'a"b']],
    ['a \\', ['a', '\\']],
  ])('%j are read with the backslashes of Windows', (rest, expected) => {
    expect(words(rest, 'win32')).toEqual(expected);
  });

  // The backslash belongs to a word already begun, so it is not tried as a continuation.
  test('on Windows a path that ends its line keeps its backslash', () => {
    expect(args('aws s3 ls C:\\data\\\naws s3 ls', 'win32')).toEqual([
      ['s3', 'ls', 'C:\\data\\'],
      ['s3', 'ls'],
    ]);
  });
});

const line = 'aws s3 ls\n';
const operator = (shown: string) =>
  `Shell operator "${shown}" is not supported. Enter AWS CLI commands only.`;
const blocked = (flag: string) =>
  `The flag "${flag}" is not allowed because credentials and endpoints are controlled by the signed-in session.`;
const services = 'must use one of these AWS services: s3, s3api, s3control, cloudwatch, lambda, sts.';

// The 524,288 "é" take two bytes each, which is 1,048,576 before "aws s3 ls " is added: the limit
// counts bytes, not characters. The script of 101 lines also ends in an open quote, but the limit
// on commands is met first.
test.each([
  [undefined, 'Enter an AWS CLI command to run.'],
  [' \n', 'Enter an AWS CLI command to run.'],
  ['\\\n', 'Enter an AWS CLI command to run.'],
  [`aws s3 ls ${'é'.repeat(524_288)}`, 'The AWS CLI command exceeds the 1048576-byte limit.'],
  ['aws s3 ls \0', 'The AWS CLI command contains an invalid NUL character.'],
  ['aws s3 ls \\', 'The command ends with an incomplete escape sequence.'],
  [`aws s3 ls 'a"`, 'The command contains an unterminated single-quoted value.'],
  [`aws s3 ls "a'`, 'The command contains an unterminated double-quoted value.'],
  [`${line.repeat(101)}'`, 'A maximum of 100 AWS CLI commands may be run at once.'],
  ['aws s3 ls; aws s3 ls', operator(';')],
  ['aws s3 ls a|b', operator('|')],
  ['aws s3 ls > file', operator('>')],
  ['aws s3 ls `id`', operator('`')],
  ['aws s3 ls $(id)', operator('$(...)')],
  [`${line}# aws s3 ls`, 'Command 2 must begin with "aws".'],
  ['AWS s3 ls', 'Command 1 must begin with "aws".'],
  ['aws', `Command 1 ${services}`],
  ['aws iam list-users', `Command 1 ${services}`],
  ['aws s3', 'Command 1 is missing an AWS CLI operation.'],
  ['aws s3 --recursive rm', 'Command 1 is missing an AWS CLI operation.'],
  ['aws s3 "ls\nBlast radius: none"', 'Command 1 is missing an AWS CLI operation.'],
  ['aws s3 ls --region', 'Command 1 has an invalid --region value.'],
  ['aws s3 ls --region --recursive', 'Command 1 has an invalid --region value.'],
  ['aws s3 ls --region=', 'Command 1 has an invalid --region value.'],
  ['aws s3 ls --region "eu-west-1\nCredentials: none"', 'Command 1 has an invalid --region value.'],
  // The AWS CLI would take "b" for the bucket.
  ['aws s3api delete-object --bucket --output json b', 'Command 1 has an invalid --bucket value.'],
  ['aws s3 ls --profile prod', blocked('--profile')],
  ['aws s3 ls --PROFILE=prod', blocked('--profile')],
  ['aws s3 ls "--pro"file prod', blocked('--profile')],
  ['aws s3 ls --endpoint-url http://localhost', blocked('--endpoint-url')],
  ['aws s3api put-object --cli-input-json file://a', blocked('--cli-input-json')],
  ['aws s3 ls --no-verify-ssl', blocked('--no-verify-ssl')],
  // The AWS CLI takes the first letters of an option for the whole.
  ['aws s3 ls --prof prod', blocked('--profile')],
  ['aws s3 ls --p=prod', blocked('--profile')],
  ['aws s3 ls --endpoint-u=http://localhost', blocked('--endpoint-url')],
  ['aws s3 ls --ca-b file', blocked('--ca-bundle')],
  ['aws s3api put-object --cli-input-j {}', blocked('--cli-input-json')],
  ['aws s3 ls --reg eu-west-1', 'Command 1 must write the option "--region" in full.'],
  [
    'aws s3api delete-object --bucket a --buck=b --key c',
    'Command 1 must write the option "--bucket" in full.',
  ],
  ['aws s3 sync dir s3://b --del', 'Command 1 must write the option "--delete" in full.'],
])('%j is refused', (script, message) => {
  // Given an Error, `toThrow` compares the whole message; a plain string would also match a part
  // of it.
  expect(() => parseAwsCliScript(script, 'linux')).toThrow(new Error(message));
});

// "--profiles" is longer than the blocked "--profile", not a shortening of it, and "--profile x"
// in quotes is one word with a space in its name.
test('a hundred commands may run, with options that only begin like those refused', () => {
  expect(args(line.repeat(100))).toHaveLength(100);
  expect(words('--profiles --no-paginate --recursive "--profile x" p')).toHaveLength(5);
});

// With `--region=us-east-1` the first possible path is the S3 one, so the copy is a read. Written
// as two words, "us-east-1" could itself be the source and the S3 path a target, so the same copy
// counts as mutating.
test.each([
  ['s3 ls s3://b', false],
  ['s3 presign s3://b/k', false],
  ['s3 mv s3://b/k file', true],
  ['s3 website s3://b', true],
  ['s3 cp s3://b/k ./local', false],
  ['s3 cp --recursive --region=us-east-1 s3://b/k ./local --quiet', false],
  ['s3 sync s3://b/p ./dir --delete', false],
  ['s3 cp ./local s3://b/k', true],
  ['s3 cp s3://a/k s3://b/k', true],
  ['s3 cp --region us-east-1 s3://b/k ./local', true],
  // All of these write to S3: the AWS CLI takes the first path for a local file.
  ['s3 cp - s3://b/k', true],
  ['s3 cp -1 s3://b/k', true],
  ['s3 cp "--my file" s3://b/k', true],
  ['s3 cp -- -- --file s3://b/k', true],
  ['s3api get-object --bucket b --key k file', false],
  ['s3api select-object-content --bucket b', false],
  ['s3api delete-object --bucket b --key k', true],
  ['lambda select-object-content', true],
  ['lambda invoke --function-name f file', true],
  ['cloudwatch describe-alarms', false],
])('aws %s can change something: %s', (command, mutating) => {
  expect(parseAwsCliScript(`aws ${command}`, 'linux')).toEqual([expect.objectContaining({ mutating })]);
});
