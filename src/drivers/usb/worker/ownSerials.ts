/** What tells an attached device from others. */
export interface DeviceNames {
  /** Perhaps the same for all that its maker sells. */
  readonly serial: string;
  /** Where it is plugged in; not every system knows it exactly. */
  readonly socket: string;
  /** New each time that it is plugged in. */
  readonly address: string;
}

/**
 * A serial for each device that no other has, and that stays with it as long as anything can. `shared` keeps the
 * serials that were once seen twice: a device doesn't change its name when its twin is switched off.
 */
export const ownSerials = (devices: readonly DeviceNames[], shared: Set<string>): readonly string[] => {
  const names = devices.map(({ serial, socket, address }) =>
    [[serial], [serial, socket], [serial, socket, address]].map((parts) => parts.filter(Boolean).join('.')),
  );
  const isUnique = (name: string, level: number) =>
    names.filter((others) => others[level] === name).length === 1;
  for (const [serial] of names) if (!isUnique(serial!, 0)) shared.add(serial!);
  return names.map(
    (own) =>
      own.find((name, level) => isUnique(name, level) && !(level === 0 && shared.has(name))) ?? own.at(-1)!,
  );
};
