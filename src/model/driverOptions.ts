/** What the driver of a system printer offers: option → value → whether it is the present one. */
export type DriverOptionMap = Readonly<Record<string, Readonly<Record<string, boolean>>>>;
