import { depsMarkdown, licensesMarkdown } from 'virtual:third-party';
import { Divider } from '@mantine/core';
import { Prose } from './Prose';

/** The licences of what others made, and the list of it. */
const Licenses = () => (
  <>
    <Prose html={licensesMarkdown} />
    <Divider my="lg" />
    <h2>3rd Party Software</h2>
    <Prose html={depsMarkdown} />
  </>
);

export default Licenses;
