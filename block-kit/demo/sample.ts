/** A few scripts as people write them: nested slots, wrapped mouths, a custom block, a comment. */
export const sampleScript = `<xml>
  <variables>
    <variable id="score" type="">score</variable>
    <variable id="names" type="list">names</variable>
    <variable id="go" type="broadcast_msg">game over</variable>
  </variables>
  <block type="event_whenflagclicked" id="flag" x="40" y="30"><next>
    <block type="data_setvariableto" id="set"><field name="VARIABLE" id="score" variabletype="">score</field>
      <value name="VALUE"><shadow type="text" id="zero"><field name="TEXT">0</field></shadow></value><next>
    <block type="control_forever" id="forever"><statement name="SUBSTACK">
      <block type="control_if_else" id="if"><value name="CONDITION">
          <block type="operator_and" id="and">
            <value name="OPERAND1"><block type="sensing_touchingobject" id="touching"><value name="TOUCHINGOBJECTMENU">
              <shadow type="sensing_touchingobjectmenu" id="touchmenu"><field name="TOUCHINGOBJECTMENU">_edge_</field></shadow></value></block></value>
            <value name="OPERAND2"><block type="operator_gt" id="gt">
              <value name="OPERAND1"><shadow type="text" id="gt1"><field name="TEXT"></field></shadow>
                <block type="data_variable" id="var"><field name="VARIABLE" id="score" variabletype="">score</field></block></value>
              <value name="OPERAND2"><shadow type="text" id="gt2"><field name="TEXT">50</field></shadow></value></block></value>
          </block></value>
        <statement name="SUBSTACK"><block type="looks_say" id="say"><value name="MESSAGE">
            <shadow type="text" id="hello"><field name="TEXT">Hello!</field></shadow>
            <block type="operator_join" id="join">
              <value name="STRING1"><shadow type="text" id="j1"><field name="TEXT">Score: </field></shadow></value>
              <value name="STRING2"><shadow type="text" id="j2"><field name="TEXT"></field></shadow>
                <block type="operator_round" id="round"><value name="NUM"><shadow type="math_number" id="r1"><field name="NUM"></field></shadow>
                  <block type="data_variable" id="var2"><field name="VARIABLE" id="score" variabletype="">score</field></block></value></block></value>
            </block></value><next>
          <block type="event_broadcast" id="cast"><value name="BROADCAST_INPUT"><shadow type="event_broadcast_menu" id="castmenu">
            <field name="BROADCAST_OPTION" id="go" variabletype="broadcast_msg">game over</field></shadow></value></block></next></block></statement>
        <statement name="SUBSTACK2"><block type="control_repeat" id="repeat"><value name="TIMES"><shadow type="math_whole_number" id="ten"><field name="NUM">10</field></shadow></value>
          <statement name="SUBSTACK"><block type="motion_movesteps" id="move"><value name="STEPS"><shadow type="math_number" id="steps"><field name="NUM">10</field></shadow></value><next>
            <block type="motion_turnright" id="turn"><value name="DEGREES"><shadow type="math_number" id="deg"><field name="NUM">15</field></shadow></value></block></next></block></statement>
        </block></statement>
      </block></statement></block></next></block></next>
  </block>
  <block type="procedures_definition" id="def" x="520" y="30"><statement name="custom_block">
    <shadow type="procedures_prototype" id="proto"><mutation proccode="jump %n times if %b" argumentids="[&quot;a1&quot;,&quot;a2&quot;]" argumentnames="[&quot;count&quot;,&quot;ready&quot;]" argumentdefaults="[&quot;1&quot;,&quot;false&quot;]" warp="true"/>
      <value name="a1"><shadow type="argument_reporter_string_number" id="arg1"><field name="VALUE">count</field></shadow></value>
      <value name="a2"><shadow type="argument_reporter_boolean" id="arg2"><field name="VALUE">ready</field></shadow></value></shadow></statement><next>
    <block type="control_repeat" id="rep2"><value name="TIMES"><shadow type="math_whole_number" id="t2"><field name="NUM">10</field></shadow>
      <block type="argument_reporter_string_number" id="argUse"><field name="VALUE">count</field></block></value>
      <statement name="SUBSTACK"><block type="motion_changeyby" id="up"><value name="DY"><shadow type="math_number" id="dy"><field name="NUM">10</field></shadow></value></block></statement></block></next></block>
  <block type="event_whenkeypressed" id="key" x="520" y="260"><field name="KEY_OPTION">space</field><next>
    <block type="procedures_call" id="call"><mutation proccode="jump %n times if %b" argumentids="[&quot;a1&quot;,&quot;a2&quot;]" warp="true"/>
      <value name="a1"><shadow type="math_number" id="c1"><field name="NUM">3</field></shadow></value><next>
    <block type="pen_penDown" id="pen"><next>
    <block type="control_stop" id="stop"><mutation hasnext="false"/><field name="STOP_OPTION">all</field></block></next></block></next></block></next></block>
  <block type="sensing_touchingcolor" id="colour" x="520" y="440"><value name="COLOR"><shadow type="colour_picker" id="cp"><field name="COLOUR">#35b6e8</field></shadow></value></block>
  <block type="data_listcontents" id="list" x="520" y="500"><field name="LIST" id="names" variabletype="list">names</field></block>
</xml>`;
