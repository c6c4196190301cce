/**
 * What the local service calls its website in the codes that sign people in there. Codes name hosts
 * with encryption, which it has none of: these are invented, and nothing ever opens them.
 */
export const localQrHosts = {
  mainland: { website: 'mainland.voxiny.test', testWebsite: 'dev.mainland.voxiny.test' },
  international: {
    website: 'international.voxiny.test',
    testWebsite: 'dev.international.voxiny.test',
  },
}
