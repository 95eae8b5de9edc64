import { copyFileSync, mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { until } from './helper';
import { startServers } from './servers';

// What curl and mosquitto_pub get for their requests: the right label or a true answer.

test('Values that can not be read print nothing, by whatever way they come', async () => {
  const { app, curl, publish } = await startServers();
  const unreadable = "The variables can not be read. Texts stand in quotes, as in NAME:'Ann'.";
  const json = ['-H', 'Content-Type: application/json', '-d'];
  const answers: [string, string[], object][] = [
    ['print?design=A&variables=NAME:Ann', [], { error: 'variables (RJSON) or rows required' }],
    ['pdf?design=A&variables=NAME:Ann', [], { error: unreadable }],
    ['pdf', [...json, '{"design":"A","variables":["Ann"]}'], { error: unreadable }],
    [
      'print',
      [...json, '{"design":"A","variables":{"NAME":{"first":"Ann"}}}'],
      { error: 'The value of NAME is neither a text nor a number.' },
    ],
  ];
  for (const [path, args, answer] of answers) expect(JSON.parse(await curl(path, ...args))).toEqual(answer);
  await publish('$TV/print', '{"design":"A","variables":"NAME:Ann"}');
  await until(async () => app.log('main.log').includes('MQTTServer received'), 'No message');
  expect(app.log('main.log')).not.toContain('handlePayload');
});

test("A request shows pictures from the design's folder, and no other file of this computer", async () => {
  const { data, curl } = await startServers();
  const picture = resolve(import.meta.dirname, '../docs/design-window.png');
  mkdirSync(join(data, 'faces'));
  copyFileSync(picture, join(data, 'faces/Ann.png'));
  const badgeWith = (photo: string) => curl(`print?design=Badge&variables={PHOTO:'${encodeURI(photo)}'}`);
  const placeholder = await badgeWith('gone.png');
  const face = await badgeWith('faces/Ann.png');
  expect(face).not.toBe(placeholder);
  expect(await badgeWith(join(data, 'faces/Ann.png'))).toBe(face);
  expect(await badgeWith(picture)).toBe(placeholder);
  expect(await badgeWith(`faces/../../${picture}`)).toBe(placeholder);
});
