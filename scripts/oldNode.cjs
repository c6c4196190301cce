// Runs before every script of the house and is written for any Node, so that one that is too old
// says so in place of a syntax error.
const version = process.versions.node.split('.')
const major = Number(version[0])
const minor = Number(version[1])

if (major < 20 || (major === 20 && minor < 19) || major === 21 || (major === 22 && minor < 12)) {
  console.error(
    'Voxiny needs Node 20.19, 22.12 or newer. This is Node ' + process.versions.node + '.',
  )
  process.exit(1)
}
