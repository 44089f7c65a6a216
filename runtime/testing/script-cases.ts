/*
 * Test data for the block runtime: programs paired with what they must leave behind, none of them
 * run here. One table pairs a single reporter with its result, the other pairs whole scripts with
 * the variables, lists and sayings they end with. A block is an array of an opcode and an optional
 * object of inputs. An input may itself be such an array, so expressions nest. The small helpers
 * between the tables build these arrays and hold no state, so cases can share them freely. Results
 * are given as text, which is why expected numbers stand in quotes.
 */
import {
  type Block,
  call,
  change,
  define,
  get,
  parameter,
  repeat,
  type SpriteSource,
  type Stack,
  set,
  type Value,
} from "./build.ts";

/** What a reporter gives, as text. The compiler must give the same. */
export const reporterCases: [reporter: Block, expected: string][] = [
  [["operator_add", { NUM1: "1", NUM2: 2 }], "3"],
  [["operator_add", { NUM1: "apple", NUM2: " 4 " }], "4"],
  [["operator_subtract", { NUM1: 0.3, NUM2: 0.1 }], "0.19999999999999998"],
  [["operator_multiply", { NUM1: "0x10", NUM2: "1e2" }], "1600"],
  [["operator_divide", { NUM1: 1, NUM2: 0 }], "Infinity"],
  [["operator_divide", { NUM1: 0, NUM2: 0 }], "NaN"],
  [["operator_add", { NUM1: ["operator_divide", { NUM1: 0, NUM2: 0 }], NUM2: 1 }], "1"],
  [["operator_mod", { NUM1: -1, NUM2: 10 }], "9"],
  [["operator_mod", { NUM1: 1, NUM2: -10 }], "-9"],
  [["operator_random", { FROM: 5, TO: 5 }], "5"],
  [["operator_lt", { OPERAND1: "2", OPERAND2: "10" }], "true"],
  [["operator_lt", { OPERAND1: "2 a", OPERAND2: "10" }], "false"],
  [["operator_gt", { OPERAND1: "b", OPERAND2: "A" }], "true"],
  [["operator_equals", { OPERAND1: "HELLO", OPERAND2: "hello" }], "true"],
  [["operator_equals", { OPERAND1: "1.0", OPERAND2: 1 }], "true"],
  [["operator_equals", { OPERAND1: "", OPERAND2: 0 }], "false"],
  [["operator_equals", { OPERAND1: "Infinity", OPERAND2: ["operator_divide", { NUM1: 1, NUM2: 0 }] }], "true"],
  [["operator_equals", { OPERAND1: "true", OPERAND2: ["operator_not", { OPERAND: "false" }] }], "true"],
  [["operator_and", { OPERAND1: ["operator_not" as string], OPERAND2: ["operator_not"] }], "true"],
  [["operator_or", { OPERAND1: ["operator_lt", { OPERAND1: 2, OPERAND2: 1 }] }], "false"],
  [["operator_join", { STRING1: 1, STRING2: "a" }], "1a"],
  [["operator_letter_of", { LETTER: 2, STRING: "abc" }], "b"],
  [["operator_letter_of", { LETTER: 0.5, STRING: "abc" }], ""],
  [["operator_length", { STRING: "a b" }], "3"],
  [["operator_contains", { STRING1: "Apple", STRING2: "PL" }], "true"],
  [["operator_round", { NUM: -2.5 }], "-2"],
  [["operator_mathop", { OPERATOR: "sin", NUM: 180 }], "0"],
  [["operator_mathop", { OPERATOR: "tan", NUM: 90 }], "Infinity"],
  [["operator_mathop", { OPERATOR: "tan", NUM: 270 }], "-Infinity"],
  [["operator_mathop", { OPERATOR: "log", NUM: 1000 }], "3"],
  [["operator_mathop", { OPERATOR: "10 ^", NUM: 2 }], "100"],
  [["operator_mathop", { OPERATOR: "asin", NUM: 1 }], "90"],
  [["operator_mathop", { OPERATOR: "ceiling", NUM: -0.5 }], "0"],
  [["sensing_of", { OBJECT: "_stage_", PROPERTY: "backdrop name" }], "one"],
  [["sensing_of", { OBJECT: "Sprite", PROPERTY: "costume #" }], "1"],
  [["sensing_of", { OBJECT: "Sprite", PROPERTY: "own" }], "7"],
  [["sensing_of", { OBJECT: "nobody", PROPERTY: "x position" }], "0"],
  [["sensing_distanceto", { DISTANCETOMENU: "nobody" }], "10000"],
  [["sensing_username"], ""],
  [["sensing_keypressed", { KEY_OPTION: "any" }], "false"],
  [["no_such_block"], ""],
];

/**
 * Scripts of one sprite, the state they begin with and the state they must end in. Fields that a
 * case has no use for are left out. In the first case, `repeat(2.5, …)` rounds up to 3 rounds and
 * "x" counts as none, so n is 3. The last loop then takes n + 1 = 4 as its count and n ends at 7.
 * Were that count read again on each round, it would grow along with n and the loop would never
 * finish.
 */
export interface ScriptCase {
  /**
   * The rule that the case holds the runtime to, worded so that a failure can be understood before
   * its script is read. For "a message sent again begins its script anew" the log must be begin,
   * begin, end. The second broadcast arrives while the first run is still in its wait of half a
   * second, and cuts it off there. A second "end" in the log would mean that both runs had gone on
   * side by side.
   */
  name: string;
  /** Under the green flag of the sprite "Sprite", which owns the variable "own". */
  script: Stack;
  /** Further scripts of the sprite. */
  more?: Stack[];
  /**
   * Further sprites by name, for scripts that need something to aim at. An empty source is enough:
   * in "moves and turns" the sprite goes to "Other" and raises y by 1.5, and the log then holds
   * 1.5, so "Other" stands at y 0. From (0, 10) it must then point in direction 180, which is
   * straight down towards it.
   */
  sprites?: Record<string, SpriteSource>;
  /**
   * What the lists hold before the scripts start; "log" is used without being named here. The
   * kinds of the items matter: "x" and "y" read as a whole give "xy", but the numbers 1 and 2 give
   * "1 2". In "lists take positions of every kind", l grows to start, a, b, 2, end. Position 99
   * adds nothing, 2.9 replaces the second item, "last" removes "end" and 0 removes nothing, which
   * leaves start, two, b, 2.
   */
  lists?: Record<string, unknown[]>;
  /** Values afterwards, as text. */
  expected: Record<string, string | string[]>;
  /**
   * Every text said or thought, in order, for cases whose effect no variable shows. Speech and
   * thought share one sequence, because `openProject` collects both without looking at their kind.
   * In "says what it is told", a third arrives shortened to "0.33", and the empty message counts
   * as an entry too. The single "" comes from that last block, so the end of a timed thought must
   * not add one of its own.
   */
  said?: string[];
  /** What the compiler says of scripts that it leaves to the interpreter. */
  notCompiled?: string[];
}

/**
 * Cases mostly add to "log" where the order of events matters, since a variable would keep just
 * the last one. In the case of the broadcast that waits, the first "worked" stands before "after"
 * because the sender was held up for 0.2 seconds. The second broadcast does not wait, so "at once"
 * comes before the second "worked". A wrong order of threads thus shows up as a wrong order of
 * items.
 */
const add = (list: string, item: Value): Block => ["data_addtolist", { LIST: list, ITEM: item }];
/**
 * Compares by the rules of the blocks, not by those of JavaScript: "HELLO" equals "hello" and
 * "1.0" equals 1, but an empty text does not equal 0. With two constants it simply picks a branch,
 * as in `equals(1, 2)`. Where it ends a wait or a recursion, the value must hit the target
 * exactly. The script "slow" therefore raises n by one and then waits, so that the waiting script
 * gets to see 5 on the way to 9.
 */
const equals = (a: Value, b: Value): Block => ["operator_equals", { OPERAND1: a, OPERAND2: b }];
/**
 * Adds as numbers, with text that is no number counting as 0, so "apple" and " 4 " make 4. Two
 * calls may stand in one sum: `fib` of 8 gives 21 and of 5 gives 5, together 26, so the first
 * result has to survive the whole second call. `plus(0, 5)` makes a computed number out of 5 for
 * the costume block, which must then take it as a position and not as a name; the position wraps
 * round to costume 2.
 */
const plus = (a: Value, b: Value): Block => ["operator_add", { NUM1: a, NUM2: b }];
/**
 * Takes a recursion one step nearer its end. Definitions that stop at `equals(parameter("n"), 0)`
 * need a whole number of at least 0 to start with, as any other would step past 0 and never stop.
 * `fib` also takes away 2, which would lead from 1 to -1, so it stops at anything below 2 instead.
 * Called with 20000, "sum to %s" adds up to 20000 × 20001 / 2 = 200010000, which takes 20000 calls
 * inside one another.
 */
const minus = (a: Value, b: Value): Block => ["operator_subtract", { NUM1: a, NUM2: b }];
/**
 * Covers both broadcast blocks, which differ in opcode but take the same input. Without `wait` the
 * sender carries on before the scripts it started have their turn; with it, the sender stands
 * still until they have ended. A script may also send the message that it listens to itself. It
 * then starts over at once, so in that case `set("n", "wrong")` is never reached, n goes from 1 to
 * 2, and the log holds a single "2".
 */
const broadcast = (message: Value, wait = false): Block => [
  wait ? "event_broadcastandwait" : "event_broadcast",
  { BROADCAST_INPUT: message },
];
/**
 * Has to be the first block of a stack in `more`, which then stays idle until the message comes.
 * The message is a fixed text here, while a broadcast may compute its own, and capitals make no
 * difference: "WORK" starts the script for "work". A receiver that loops forever must be stopped
 * by its case, as "go" is by "other scripts in sprite". Otherwise threads would remain, and the
 * loops in `runProject` and `runToEnd` would go on to their limit of frames.
 */
const whenReceived = (message: string): Block => ["event_whenbroadcastreceived", { BROADCAST_OPTION: message }];
/**
 * Leaves the whole custom block with a value, even from inside an `if` or a loop, so blocks placed
 * after it set "wrong" to show up if they run. In "find %s" with 7, the list is 4, "5", 7, 9:
 * place goes from 1 to 3, the third item matches, and both found and place stay 3 because
 * `change("place")` is skipped. A block that ends without this gives an empty text, and so does a
 * call to one that is not defined.
 */
const result = (value: Value): Block => ["procedures_return", { VALUE: value }];

// biome-ignore lint/suspicious/noTemplateCurlyInString: it must stay a text
const oddTexts = ['"];alert(1)//', "`${1}`", "\\", "'", "\n\u2028\0", "</script>", "__proto__", "constructor", "☁ %s"];

/** Small scripts that exercise the blocks which do something. */
export const scriptCases: ScriptCase[] = [
  {
    name: "repeat rounds its number and counts once",
    script: [repeat(2.5, change("n")), repeat("x", change("n", 100)), repeat(plus(get("n"), 1), change("n"))],
    expected: { n: "7" },
  },
  {
    name: "loops until, while and for each",
    script: [
      [
        "control_repeat_until",
        { CONDITION: ["operator_gt", { OPERAND1: get("a"), OPERAND2: 4 }], SUBSTACK: [change("a")] },
      ],
      ["control_while", { CONDITION: ["operator_lt", { OPERAND1: get("b"), OPERAND2: 3 }], SUBSTACK: [change("b")] }],
      ["control_for_each", { VARIABLE: "i", VALUE: 4, SUBSTACK: [change("sum", get("i"))] }],
    ],
    expected: { a: "5", b: "3", i: "4", sum: "10" },
  },
  {
    name: "if takes the right mouth, and none when it is empty",
    script: [
      ["control_if_else", { CONDITION: equals(1, 1), SUBSTACK: [set("a", "yes")], SUBSTACK2: [set("a", "no")] }],
      ["control_if_else", { CONDITION: equals(1, 2), SUBSTACK: [set("b", "yes")], SUBSTACK2: [set("b", "no")] }],
      ["control_if_else", { CONDITION: equals(1, 2), SUBSTACK: [set("b", "wrong")] }],
      ["control_if", { SUBSTACK: [set("b", "wrong")] }],
    ],
    expected: { a: "yes", b: "no" },
  },
  {
    name: "stop ends this script, or the others",
    script: [
      ["event_broadcast", { BROADCAST_INPUT: "go" }],
      ["control_wait", { DURATION: 0.1 }],
      ["control_stop", { STOP_OPTION: "other scripts in sprite" }],
      set("after", get("n")),
      ["control_stop", { STOP_OPTION: "this script" }],
      set("after", "wrong"),
    ],
    more: [
      [whenReceived("go"), ["control_forever", { SUBSTACK: [set("n", "ran"), ["control_wait", { DURATION: 0 }]] }]],
    ],
    expected: { after: "ran" },
  },
  {
    name: "lists take positions of every kind",
    script: [
      ["data_insertatlist", { LIST: "l", INDEX: "last", ITEM: "end" }],
      ["data_insertatlist", { LIST: "l", INDEX: 1, ITEM: "start" }],
      ["data_insertatlist", { LIST: "l", INDEX: 99, ITEM: "nowhere" }],
      ["data_replaceitemoflist", { LIST: "l", INDEX: 2.9, ITEM: "two" }],
      ["data_deleteoflist", { LIST: "l", INDEX: "last" }],
      ["data_deleteoflist", { LIST: "l", INDEX: 0 }],
      set("item", ["data_itemoflist", { LIST: "l", INDEX: "last" }]),
      set("none", ["data_itemoflist", { LIST: "l", INDEX: 7 }]),
      set("place", ["data_itemnumoflist", { LIST: "l", ITEM: "B" }]),
      set("has", ["data_listcontainsitem", { LIST: "l", ITEM: "2.0" }]),
      set("length", ["data_lengthoflist", { LIST: "l" }]),
      set("text", ["data_listcontents", { LIST: "l" }]),
      ["data_deleteoflist", { LIST: "gone", INDEX: "all" }],
      set("letters", ["data_listcontents", { LIST: "letters" }]),
      set("numbers", ["data_listcontents", { LIST: "numbers" }]),
    ],
    lists: { l: ["a", "b", 2], gone: [1, 2], letters: ["x", "y"], numbers: [1, 2] },
    expected: {
      l: ["start", "two", "b", "2"],
      item: "2",
      none: "",
      place: "3",
      has: "true",
      length: "4",
      text: "start two b 2",
      gone: [],
      letters: "xy",
      numbers: "1 2",
    },
  },
  {
    name: "a broadcast that waits goes on after the scripts that it started",
    script: [broadcast("work", true), add("log", "after"), broadcast("WORK"), add("log", "at once")],
    more: [[whenReceived("work"), ["control_wait", { DURATION: 0.2 }], add("log", "worked")]],
    expected: { log: ["worked", "after", "at once", "worked"] },
  },
  {
    name: "a message sent again begins its script anew",
    script: [broadcast("a"), ["control_wait", { DURATION: 0 }], broadcast("a")],
    more: [[whenReceived("a"), add("log", "begin"), ["control_wait", { DURATION: 0.5 }], add("log", "end")]],
    expected: { log: ["begin", "begin", "end"] },
  },
  {
    name: "clones have their own values and end",
    script: [
      set("own", 1),
      ["motion_gotoxy", { X: 10, Y: 20 }],
      repeat(2, ["control_create_clone_of", { CLONE_OPTION: "_myself_" }]),
      ["control_wait", { DURATION: 0.2 }],
      add("log", get("own")),
    ],
    more: [
      [
        ["control_start_as_clone"],
        change("own", 5),
        ["motion_changexby", { DX: 5 }],
        add("log", ["operator_join", { STRING1: get("own"), STRING2: ["motion_xposition"] }]),
        ["control_delete_this_clone"],
        add("log", "wrong"),
      ],
    ],
    expected: { log: ["615", "615", "1"] },
  },
  {
    name: "custom blocks take values, give values and call themselves",
    script: [
      set("sum", call("sum to %s", 10)),
      call("count %s %b", 3, equals(1, 1)),
      set("fib", plus(call("fib %s", 8), call("fib %s", 5))),
      set("nothing", call("no value")),
      set("missing", ["operator_join", { STRING1: "<", STRING2: call("not defined") }]),
    ],
    more: [
      [
        define("sum to %s", ["n"]),
        ["control_if", { CONDITION: equals(parameter("n"), 0), SUBSTACK: [result(0)] }],
        result(plus(parameter("n"), call("sum to %s", minus(parameter("n"), 1)))),
        set("sum", "wrong"),
      ],
      [
        define("count %s %b", ["times", "flag"]),
        [
          "control_if",
          {
            CONDITION: ["argument_reporter_boolean", { VALUE: "flag" }],
            SUBSTACK: [repeat(parameter("times"), change("count"))],
          },
        ],
        ["control_stop", { STOP_OPTION: "this script" }],
        set("count", "wrong"),
      ],
      [
        define("fib %s", ["n"], { warp: true }),
        [
          "control_if",
          { CONDITION: ["operator_lt", { OPERAND1: parameter("n"), OPERAND2: 2 }], SUBSTACK: [result(parameter("n"))] },
        ],
        result(plus(call("fib %s", minus(parameter("n"), 1)), call("fib %s", minus(parameter("n"), 2)))),
      ],
      [define("no value")],
    ],
    expected: { sum: "55", count: "3", fib: "26", nothing: "", missing: "<" },
  },
  {
    name: "moves and turns",
    script: [
      ["motion_pointindirection", { DIRECTION: 450 }],
      ["motion_movesteps", { STEPS: 10 }],
      add("log", ["motion_xposition"]),
      ["motion_turnleft", { DEGREES: 100 }],
      add("log", ["motion_direction"]),
      ["motion_turnright", { DEGREES: 280 }],
      add("log", ["motion_direction"]),
      ["motion_glidesecstoxy", { SECS: 0.5, X: -7, Y: 3 }],
      add("log", ["motion_xposition"]),
      ["motion_goto", { TO: "Other" }],
      ["motion_changeyby", { DY: "1.5" }],
      add("log", ["motion_yposition"]),
      ["motion_gotoxy", { X: 0, Y: 10 }],
      ["motion_pointtowards", { TOWARDS: "Other" }],
      add("log", ["motion_direction"]),
      // There is no way back from infinity, but the sprite must not get lost in nowhere.
      ["motion_setx", { X: "Infinity" }],
      ["motion_changexby", { DX: "-Infinity" }],
      add("log", ["motion_xposition"]),
    ],
    sprites: { Other: {} },
    expected: { log: ["10", "-10", "-90", "-7", "1.5", "180", "Infinity"] },
  },
  {
    name: "costumes, backdrops, size and effects",
    script: [
      ["looks_switchcostumeto", { COSTUME: "two" }],
      ["looks_nextcostume"],
      ["looks_nextcostume"],
      add("log", ["looks_costumenumbername", { NUMBER_NAME: "name" }]),
      ["looks_switchcostumeto", { COSTUME: plus(0, 5) }],
      add("log", ["looks_costumenumbername", { NUMBER_NAME: "number" }]),
      ["looks_switchcostumeto", { COSTUME: "no such" }],
      add("log", ["looks_costumenumbername", { NUMBER_NAME: "number" }]),
      ["looks_switchbackdroptoandwait", { BACKDROP: "previous backdrop" }],
      add("log", ["looks_backdropnumbername", { NUMBER_NAME: "name" }]),
      ["looks_changesizeby", { CHANGE: 50 }],
      add("log", ["looks_size"]),
      ["sound_setvolumeto", { VOLUME: 30 }],
      ["sound_changevolumeby", { VOLUME: -50 }],
      add("log", ["sound_volume"]),
    ],
    more: [
      [
        ["event_whenbackdropswitchesto", { BACKDROP: "three" }],
        ["control_wait", { DURATION: 0.1 }],
        add("log", "switched"),
      ],
    ],
    expected: { log: ["one", "2", "2", "switched", "three", "150", "0"] },
  },
  {
    name: "a change of volume takes a frame, also without screen refresh",
    script: [
      broadcast("count"),
      // On a busy machine its scripts begin a frame later, or are a frame ahead.
      ["control_wait_until", { CONDITION: ["operator_gt", { OPERAND1: get("frames"), OPERAND2: 0 }] }],
      set("before", get("frames")),
      call("fade"),
      set("seen", ["operator_subtract", { NUM1: get("frames"), NUM2: get("before") }]),
    ],
    more: [
      [define("fade", [], { warp: true }), repeat(5, ["sound_changevolumeby", { VOLUME: -10 }])],
      [whenReceived("count"), repeat(9, change("frames"), ["control_wait", { DURATION: 0 }])],
    ],
    expected: { seen: "4" },
  },
  {
    name: "says what it is told",
    script: [
      ["looks_say", { MESSAGE: ["operator_divide", { NUM1: 1, NUM2: 3 }] }],
      ["looks_thinkforsecs", { MESSAGE: "Hmm", SECS: 0.2 }],
      ["looks_say", { MESSAGE: "" }],
    ],
    expected: {},
    said: ["0.33", "Hmm", ""],
  },
  {
    name: "wait until sees what others change, and a counter counts",
    script: [
      ["control_clear_counter"],
      broadcast("slow"),
      ["control_wait_until", { CONDITION: equals(get("n"), 5) }],
      set("seen", get("n")),
      repeat(3, ["control_incr_counter"]),
      set("counter", ["control_get_counter"]),
    ],
    more: [[whenReceived("slow"), repeat(9, change("n"), ["control_wait", { DURATION: 0 }])]],
    expected: { seen: "5", n: "9", counter: "3" },
  },
  {
    name: "names and values that look like code are data",
    script: [
      ...oddTexts.flatMap((text): Stack => [set(text, text), add("log", get(text)), call(`${text} %s`, text)]),
      set("all", ["data_lengthoflist", { LIST: "log" }]),
    ],
    more: oddTexts.map((text) => [define(`${text} %s`, [text]), add("log", parameter(text))]),
    expected: { log: oddTexts.flatMap((text) => [text, text]), all: String(oddTexts.length * 2) },
  },
  {
    name: "unknown blocks do nothing",
    script: [["gone_block", { A: 1, SUBSTACK: [set("a", "wrong")] }], ["motion_align_scene"], set("a", "on")],
    expected: { a: "on" },
    notCompiled: ["IR: Unknown stacked block: gone_block"],
  },
  {
    name: "blocks whose variable or list the file leaves out hold up nothing",
    script: [
      ["data_addtolist", { ITEM: 1 }],
      ["data_setvariableto", { VALUE: 1 }],
      ["data_replaceitemoflist", { INDEX: 1, ITEM: 2 }],
      ["data_showlist"],
      add("log", ["data_itemoflist", { INDEX: 9 }]),
    ],
    expected: { log: [""] },
  },
  {
    name: "a custom block may call itself very often, also by way of another",
    script: [set("sum", call("sum to %s", 20_000)), set("even", call("even %s", 9001)), call("down %s", 50)],
    more: [
      [
        define("sum to %s", ["n"], { warp: true }),
        ["control_if", { CONDITION: equals(parameter("n"), 0), SUBSTACK: [result(0)] }],
        result(plus(parameter("n"), call("sum to %s", minus(parameter("n"), 1)))),
      ],
      [
        define("even %s", ["n"], { warp: true }),
        ["control_if", { CONDITION: equals(parameter("n"), 0), SUBSTACK: [result("yes")] }],
        result(call("odd %s", minus(parameter("n"), 1))),
      ],
      [
        define("odd %s", ["n"]),
        ["control_if", { CONDITION: equals(parameter("n"), 0), SUBSTACK: [result("no")] }],
        result(call("even %s", minus(parameter("n"), 1))),
      ],
      [
        define("down %s", ["n"]),
        change("rounds"),
        [
          "control_if",
          {
            CONDITION: ["operator_gt", { OPERAND1: parameter("n"), OPERAND2: 1 }],
            SUBSTACK: [call("down %s", minus(parameter("n"), 1))],
          },
        ],
      ],
    ],
    expected: { sum: "200010000", even: "no", rounds: "50" },
  },
  {
    name: "a custom block left from inside its loops keeps what it has done",
    script: [set("found", call("find %s", 7)), call("count until %s", 3)],
    lists: { l: [4, "5", 7, 9] },
    more: [
      [
        define("find %s", ["wanted"], { warp: true }),
        set("place", 1),
        repeat(
          ["data_lengthoflist", { LIST: "l" }],
          [
            "control_if",
            {
              CONDITION: equals(["data_itemoflist", { LIST: "l", INDEX: get("place") }], parameter("wanted")),
              SUBSTACK: [result(get("place"))],
            },
          ],
          change("place"),
        ),
      ],
      [
        define("count until %s", ["end"], { warp: true }),
        [
          "control_forever",
          {
            SUBSTACK: [
              change("n"),
              [
                "control_if",
                {
                  CONDITION: equals(get("n"), parameter("end")),
                  SUBSTACK: [["control_stop", { STOP_OPTION: "this script" }]],
                },
              ],
            ],
          },
        ],
      ],
    ],
    expected: { found: "3", place: "3", n: "3" },
  },
  {
    name: "texts stay texts where only their number counts",
    script: [call("calculate"), set("again", get("text"))],
    more: [
      [
        define("calculate", [], { warp: true }),
        set("text", "3"),
        set("sum", 0),
        repeat(2, change("sum", get("text")), add("log", get("text")), set("copy", get("text"))),
        // A costume that is named like a number is told from the number.
        ["looks_switchcostumeto", { COSTUME: get("copy") }],
        add("log", ["operator_random", { FROM: "1.0", TO: "1.0" }]),
      ],
    ],
    expected: { sum: "6", log: ["3", "3", "1"], copy: "3", again: "3" },
  },
  {
    name: "waits and loops take their turns inside custom blocks too",
    script: [broadcast("tick"), call("work"), call("work at once"), add("log", "done")],
    more: [
      [whenReceived("tick"), repeat(4, add("log", "tick"), ["looks_nextcostume"])],
      [define("work"), repeat(2, add("log", "work"), ["looks_nextcostume"])],
      [
        define("work at once", [], { warp: true }),
        repeat(2, add("log", "at once"), ["looks_nextcostume"], ["control_wait", { DURATION: 0 }]),
        ["control_wait", { DURATION: 0.01 }],
      ],
    ],
    expected: { log: ["work", "tick", "work", "tick", "at once", "at once", "tick", "done", "tick"] },
  },
  {
    name: "a mouth runs at once, in the midst of a script",
    script: [
      broadcast("tick"),
      ["control_all_at_once", { SUBSTACK: [repeat(3, add("log", "at once"), ["looks_nextcostume"])] }],
      repeat(2, add("log", "by turns"), ["looks_nextcostume"]),
    ],
    more: [[whenReceived("tick"), repeat(2, add("log", "tick"), ["looks_nextcostume"])]],
    expected: { log: ["at once", "at once", "at once", "by turns", "tick", "by turns", "tick"] },
  },
  {
    name: "a script that starts itself anew goes on from its start",
    script: [broadcast("again")],
    more: [
      [
        whenReceived("again"),
        change("n"),
        ["control_if", { CONDITION: equals(get("n"), 1), SUBSTACK: [broadcast("again"), set("n", "wrong")] }],
        add("log", get("n")),
      ],
    ],
    expected: { log: ["2"], n: "2" },
  },
  {
    name: "a clone ends inside a custom block, and so does everything",
    script: [
      ["control_create_clone_of", { CLONE_OPTION: "_myself_" }],
      ["control_wait", { DURATION: 0.1 }],
      call("end all"),
      add("log", "wrong"),
    ],
    more: [
      [["control_start_as_clone"], call("end this"), add("log", "wrong")],
      [define("end this", [], { warp: true }), add("log", "ends"), ["control_delete_this_clone"], add("log", "wrong")],
      [
        define("end all", [], { warp: true }),
        add("log", "all"),
        ["control_stop", { STOP_OPTION: "all" }],
        add("log", "wrong"),
      ],
    ],
    expected: { log: ["ends", "all"] },
  },
];
