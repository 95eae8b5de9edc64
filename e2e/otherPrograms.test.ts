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
