import type { PrinterSource } from './contract';
import { ArgoxSource } from './families/argox/argox';
import { BixolonSource } from './families/bixolon/bixolon';
import { BrotherSource } from './families/brother/brother';
import { CabSource } from './families/cab/cab';
import { DymoSource } from './families/dymo/dymo';
import { FourBSource } from './families/fourB/fourB';
import { GoDEXSource } from './families/godex/godex';
import { IDPRTSource } from './families/idprt/idprt';
import { PhomemoSource } from './families/phomemo/phomemo';
import { RolloSource } from './families/rollo/rollo';
import { SATOSource } from './families/sato/sato';
import { SeikoSource } from './families/seiko/seiko';
import { TSCSource } from './families/tsc/tsc';
import { ZebraSource } from './families/zebra/zebra';

/** All families of USB printers, in the order in which their printers are listed. */
export const usbSources: readonly PrinterSource[] = [
  BrotherSource,
  TSCSource,
  CabSource,
  ZebraSource,
  SATOSource,
  BixolonSource,
  GoDEXSource,
  PhomemoSource,
  RolloSource,
  DymoSource,
  IDPRTSource,
  SeikoSource,
  FourBSource,
  ArgoxSource,
];
