import type { CommandPayload } from './command';

const loggedFields = ['design', 'file', 'printer', 'copies', 'sets', 'skip', 'window', 'requestRef'] as const;

/** A command as a log may hold it. Users send their logs to others: what labels say stays out. */
export const loggedCommand = (command: CommandPayload): string => {
  const fields = loggedFields.flatMap((name) => {
    const value = command[name];
    return typeof value === 'string' || typeof value === 'number' ? [`${name}:${value}`] : [];
  });
  return [...fields, ...loggedVariables(command.variables)].join(' ').slice(0, MOST_CHARACTERS);
};

const loggedVariables = (variables: unknown): string[] => {
  if (Array.isArray(variables)) return [`labels:${variables.length}`];
  return typeof variables === 'object' && variables !== null
    ? [`variables:${Object.keys(variables).join()}`]
    : [];
};

const MOST_CHARACTERS = 1000;
