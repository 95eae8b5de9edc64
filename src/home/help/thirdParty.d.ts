/** Put together by the build from the installed packages. */
declare module 'virtual:third-party' {
  export const licensesMarkdown: string;
  export const depsMarkdown: string;
}
